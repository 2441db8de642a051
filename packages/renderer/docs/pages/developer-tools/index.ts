/*
 * Collects the help pages on code, queries and other developer tools into one list.
 */
import type { DocsPageText } from '../../docsPage.ts';
import { athenaWorkbench } from './athenaWorkbench.ts';
import { cliIntegration } from './cliIntegration.ts';
import { codeExecution } from './codeExecution.ts';
import { codeGeneration } from './codeGeneration.ts';
import { developerToolsLauncher } from './developerToolsLauncher.ts';
import { iacExport } from './iacExport.ts';
import { s3Diff } from './s3Diff.ts';
import { s3Select } from './s3Select.ts';
import { s3UriBuilder } from './s3UriBuilder.ts';

/**
 * The sequence is independent of the alphabetical imports: code generation leads and the launcher
 * page closes. A page imported but not entered here stays out of the list.
 */
export const developerTools: readonly DocsPageText[] = [
  codeGeneration,
  codeExecution,
  cliIntegration,
  iacExport,
  s3Select,
  s3Diff,
  s3UriBuilder,
  athenaWorkbench,
  developerToolsLauncher,
];
