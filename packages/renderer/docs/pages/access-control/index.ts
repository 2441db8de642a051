/*
 * Gathers the eight pages on access control into one list.
 */
import type { DocsPageText } from '../../docsPage.ts';
import { awsAuditEvidence } from './awsAuditEvidence.ts';
import { bucketAcl } from './bucketAcl.ts';
import { bucketPolicy } from './bucketPolicy.ts';
import { corsConfig } from './corsConfig.ts';
import { iamPolicyGenerator } from './iamPolicyGenerator.ts';
import { permissionDiagnostics } from './permissionDiagnostics.ts';
import { publicAccessBlock } from './publicAccessBlock.ts';
import { securityScanner } from './securityScanner.ts';

/**
 * The order is set by hand and differs from that of the imports, which is alphabetical. A new page
 * needs an entry here as well as its import to be in the list.
 */
export const accessControl: readonly DocsPageText[] = [
  bucketAcl,
  bucketPolicy,
  iamPolicyGenerator,
  publicAccessBlock,
  corsConfig,
  securityScanner,
  awsAuditEvidence,
  permissionDiagnostics,
];
