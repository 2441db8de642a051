import { request } from '../declare.ts';
import type { CodedFailure } from '../failure.ts';
import type { ResourceOutcome } from './deployResult.ts';

export interface CleanupAsked {
  functionName: string;
  bucketName: string;
  region: string;
  /** The role to delete with the function, if Corvane made it for that. Without one, no role is looked at. */
  roleName?: string | undefined;
  /** The notification that the user has begun with. */
  triggerId?: string | undefined;
}

/** What became of a function and all that belongs to it. */
export interface CleanupResult {
  success: boolean;
  errors: string[];
  successes: string[];
  /** Each step; "pending" is what still stands and only the user can tell whether it is needed. */
  resources: ResourceOutcome[];
  /** What of that is left to the user. */
  manualCleanup: ResourceOutcome[];
  rollbackStatus: 'completed' | 'incomplete';
  /** The notifications by which the bucket called the function, and has stopped to. */
  removedTriggerIds: string[];
  /** Those whose functions were gone went with them, as S3 takes no change beside them. */
  removedOrphanTriggerIds: string[];
}

/** Removing what a deploy has made. */
export const cleanupRequests = {
  lambdaBuilderCleanupWorkflow: request<CleanupAsked, CleanupResult | CodedFailure>(
    'lambdaBuilder:cleanupWorkflow',
    'changes',
  ),
};
