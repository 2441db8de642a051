/*
 * Collects the CloudFront help pages into one list.
 */
import type { DocsPageText } from '../../docsPage.ts';
import { creatingDistribution } from './creatingDistribution.ts';
import { managingDistributions } from './managingDistributions.ts';
import { viewingDistributions } from './viewingDistributions.ts';

/**
 * Viewing comes first, before creating and managing, unlike the import order.
 */
export const cloudFront: readonly DocsPageText[] = [
  viewingDistributions,
  creatingDistribution,
  managingDistributions,
];
