/*
 * Gathers the bucket help pages into one list for import elsewhere.
 */
import type { DocsPageText } from '../../docsPage.ts';
import { allAccountsView } from './allAccountsView.ts';
import { bucketCost } from './bucketCost.ts';
import { bucketProperties } from './bucketProperties.ts';
import { creatingBucket } from './creatingBucket.ts';
import { deletingBucket } from './deletingBucket.ts';
import { emptyingBucket } from './emptyingBucket.ts';
import { viewingBuckets } from './viewingBuckets.ts';

/**
 * The order is set by hand and differs from the alphabetical imports. A new page needs both an
 * import and an entry here.
 */
export const bucketManagement: readonly DocsPageText[] = [
  viewingBuckets,
  creatingBucket,
  deletingBucket,
  emptyingBucket,
  bucketCost,
  bucketProperties,
  allAccountsView,
];
