/** What receives a bucket's events by way of a queue or a rule. */
export interface RouteConsumer {
  arn: string;
  kind: 'lambda' | 'other';
  /** How the queue's mapping to it stands. */
  state?: string | undefined;
}

/** A way that a bucket's events take other than straight to a function. */
export interface BucketEventRoute {
  kind: 'sqs' | 'sns' | 'eventbridge';
  /** A notification's id, or a rule's name. */
  id: string;
  /** The queue, the topic or the rule. */
  destinationArn: string;
  /** As the notification or the rule names them. */
  events: string[];
  prefix?: string | undefined;
  suffix?: string | undefined;
  /** Which keys a rule is for, in words. */
  keyFilter?: string | undefined;
  /** A rule's. */
  state?: string | undefined;
  /** A rule names no bucket, and so is for all. */
  matchesAllBuckets?: boolean;
  /** A rule may be for other buckets alone: its pattern is too involved to tell. */
  unverifiedMatch?: true;
  /** Always none for a topic. */
  consumers: RouteConsumer[];
  /** Those of a queue or a rule could not be read. */
  consumersUnknown?: true;
}
