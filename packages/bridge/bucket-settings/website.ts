import { request } from '../declare.ts';
import type { Answer } from '../failure.ts';

export interface BucketWebsite {
  /** The object that stands for a folder, and the one for what is missing. A website that only redirects has neither. */
  config: { indexDocument?: string | undefined; errorDocument?: string | undefined };
  /** Where AWS shows the website. Where compatible servers do, only their providers know. */
  websiteUrl?: string | undefined;
}

/** The code of the answer for a bucket that is no website. */
export const noWebsite = 'NoSuchWebsiteConfiguration';

export const websiteRequests = {
  getBucketWebsite: request<{ bucketName: string }, Answer<BucketWebsite>>('getBucketWebsite', 'reads'),
};
