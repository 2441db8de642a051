import { request } from '../declare.ts';
import type { Answer, CodedFailure } from '../failure.ts';
import type { BucketEventRoute } from './eventRoutes.ts';
import type { KeyFilter, NotificationConflict } from './notificationConflicts.ts';
import type { TriggerTargetProblem } from './triggerTargets.ts';

/** A notification by which a bucket calls a function itself. */
export interface DirectTrigger extends KeyFilter {
  id: string;
  functionArn: string;
  events: string[];
}

/** All that a bucket's events start. */
export interface BucketTriggers {
  lambdaTriggers: DirectTrigger[];
  /** These three are only there when they were asked for. */
  eventRoutes?: BucketEventRoute[];
  routeWarnings?: string[];
  lambdaTargets?: TriggerTargetProblem[];
  /** How many there are. */
  queueConfigurations: number;
  topicConfigurations: number;
  eventBridgeEnabled: boolean;
  bucketRegion: string;
}

interface BucketPlace {
  bucketName: string;
  region: string;
}

/** What the user has seen of a trigger. If others have changed it since, the change fails with "SettingsChanged". */
interface SeenTrigger {
  seen?: DirectTrigger | undefined;
}

interface TriggerSettings extends BucketPlace, KeyFilter {
  events: string[];
}

/** The change was made, or S3 would refuse it: then `code` is "TRIGGER_CONFLICT", and these are in its way. */
export type TriggerAnswer<Result extends object = object> =
  Answer<Result> | (CodedFailure & { conflicts: NotificationConflict[] });

/** What starts a bucket's functions. */
export const triggerRequests = {
  lambdaBuilderGetS3NotificationConfig: request<
    BucketPlace & { includeRoutes?: boolean | undefined },
    Answer<BucketTriggers>
  >('lambdaBuilder:getS3NotificationConfig', 'reads'),
  lambdaBuilderConfigureS3Trigger: request<
    TriggerSettings & {
      functionArn: string;
      /** The notifications of functions that it may take the place of. */
      replaceTriggerIds?: string[] | undefined;
    },
    TriggerAnswer<{ triggerId: string; replacedTriggerIds: string[] }>
  >('lambdaBuilder:configureS3Trigger', 'changes'),
  lambdaBuilderUpdateS3TriggerConfig: request<
    TriggerSettings & SeenTrigger & { triggerId: string },
    TriggerAnswer
  >('lambdaBuilder:updateS3TriggerConfig', 'changes'),
  lambdaBuilderRemoveS3Trigger: request<
    BucketPlace & SeenTrigger & { triggerId: string },
    /** Those whose functions were gone went with it, as S3 takes no change beside them. */
    Answer<{ removedOrphanTriggerIds?: string[] }>
  >('lambdaBuilder:removeS3Trigger', 'changes'),
};
