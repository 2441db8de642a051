import type { QueryServices } from '../connections/index.ts';
import type { KnowsHalfUploads } from '../s3/half-uploads/ownedUploads.ts';

/** What the analyses of costs need of the program. */
export interface CostServices extends QueryServices {
  work: KnowsHalfUploads;
}
