/*
 * Gathers the three pages on performance into one read-only list, with the transfer page first.
 */
import type { DocsPageText } from '../../docsPage.ts';
import { browsePerformance } from './browsePerformance.ts';
import { crashProofTransfers } from './crashProofTransfers.ts';
import { measuredBenchmarks } from './measuredBenchmarks.ts';

/**
 * Shadows the global performance object in modules importing it unrenamed.
 */
export const performance: readonly DocsPageText[] = [
  crashProofTransfers,
  browsePerformance,
  measuredBenchmarks,
];
