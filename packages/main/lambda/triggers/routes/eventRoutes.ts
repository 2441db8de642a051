import type { NotificationConfiguration } from '@aws-sdk/client-s3';
import type { BucketEventRoute } from '@corvane/bridge/lambda/eventRoutes.ts';

/** Whose events are followed. Queues and rules are in the bucket's own Region. */
export interface RouteSource {
  bucketName: string;
  bucketRegion: string;
  notification: NotificationConfiguration;
}

export interface EventRoutes {
  routes: BucketEventRoute[];
  /** What could not be looked at, in sentences. */
  warnings: string[];
}
