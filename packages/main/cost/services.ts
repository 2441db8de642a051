import type { Page } from '@corvane/shell';
import type { QueryServices } from '../connections/index.ts';
import type { KnowsHalfUploads } from '../s3/half-uploads/ownedUploads.ts';
import type { KnowsJobs } from '../s3/places/refuseMeeting.ts';

/** What the analyses of costs need of the program. */
export interface CostServices extends QueryServices {
  work: KnowsHalfUploads & KnowsJobs;
  getMainWindow(): { page: Pick<Page, 'send'> } | null | undefined;
}
