import { ask, event, request } from '../declare.ts';
import type { Answer, CodedFailure } from '../failure.ts';

/** What the user says about a site: which folder goes to which distribution. */
export interface EnvironmentInput {
  /** Of the one to change; none for a new one. */
  id?: string | undefined;
  name: string;
  /** The whole path of the local folder. */
  folder: string;
  distributionId: string;
  startPage: string;
  /** Whether visitors get what folder syncs change in the same bucket. */
  followsSyncs: boolean;
}

/** A site that is deployed again and again, of one account. */
export interface PublishEnvironment extends EnvironmentInput {
  id: string;
  /** The distribution's own. */
  domainName: string;
  /** Where the distribution reads its pages. */
  bucket: string;
  /** The folder of the bucket that is the site's root: empty, or with "/" at its end. */
  prefix: string;
  /** Whether CloudFront keeps a copy of a page for each query string. */
  countsQueries: boolean;
}

interface DeployChange {
  /** Below the site's root. */
  path: string;
  kind: 'new' | 'changed' | 'gone';
  /** In bytes. */
  size: number;
}

/** What a deploy would do. It can be run by its id for 15 minutes, once. */
export interface DeployPlan {
  planId: string;
  changes: DeployChange[];
  unchanged: number;
  /** Files and folders that stay on this computer, as they are hidden. */
  hidden: string[];
  /** How many objects of the bucket no deploy has brought there, or others have changed. They stay. */
  foreign: number;
  /** What CloudFront fetches anew, as visitors ask for it. */
  paths: string[];
}

export interface DeployOutcome {
  uploaded: number;
  deleted: number;
  /** What CloudFront fetches anew. */
  paths: string[];
}

/** Static sites behind CloudFront. */
export const siteRequests = {
  zavuPublishChooseFolder: ask<Answer<{ folder: string | undefined }>>('zavu:publish:chooseFolder', 'reads'),
  /** Those of the signed-in account. */
  zavuPublishListEnvironments: ask<Answer<{ environments: PublishEnvironment[] }>>(
    'zavu:publish:listEnvironments',
    'reads',
  ),
  /** Saves an environment, or forgets one. The site itself stays as it is. */
  zavuPublishSaveEnvironment: request<
    { environment: EnvironmentInput } | { forget: string },
    Answer<{ environments: PublishEnvironment[] }>
  >('zavu:publish:saveEnvironment', 'reads'),
  zavuPublishPlan: request<{ environmentId: string }, Answer<DeployPlan>>('zavu:publish:plan', 'reads'),
  /** Answers once the site is there and CloudFront has been told; with `runId` it tells how many files it has dealt with. */
  zavuPublishDeploy: request<
    { planId: string; confirm: boolean; runId?: string },
    ({ success: true } & DeployOutcome) | CodedFailure
  >('zavu:publish:deploy', 'checked'),
};

/** What became of the invalidation that followed a folder sync into a published site. */
type SyncInvalidation = {
  profileId: string;
  bucket: string;
  distributionId: string;
  paths: string[];
} & ({ success: true; invalidation: unknown } | { success: false; error: string });

export const publishEvents = {
  onZavuSyncInvalidation: event<SyncInvalidation>('zavu:publish:syncInvalidation'),
};
