import { ask, event, request } from '../declare.ts';

/** Static sites behind CloudFront. */
export const publishRequests = {
  zavuPublishChooseFolder: ask('zavu:publish:chooseFolder', 'reads'),
  zavuPublishListEnvironments: ask('zavu:publish:listEnvironments', 'reads'),
  zavuPublishSaveEnvironment: request('zavu:publish:saveEnvironment', 'reads'),
  zavuPublishPlan: request('zavu:publish:plan', 'reads'),
  zavuPublishDeploy: request('zavu:publish:deploy', 'checked'),
};

/** What became of the invalidation that followed a folder sync into a published site. */
export type SyncInvalidation = {
  profileId: string;
  bucket: string;
  distributionId: string;
  paths: string[];
} & ({ success: true; invalidation: unknown } | { success: false; error: string });

export const publishEvents = {
  onZavuSyncInvalidation: event<SyncInvalidation>('zavu:publish:syncInvalidation'),
};
