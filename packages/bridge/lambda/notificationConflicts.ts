/** Which keys a notification is for; what is missing or empty admits all. */
export interface KeyFilter {
  prefix?: string | undefined;
  suffix?: string | undefined;
}

export type NotificationKind = 'lambda' | 'sqs' | 'sns';

/** A notification of a bucket that could fire for the same event on the same object as another one. */
export interface NotificationConflict {
  /** "unknown" where it has none. */
  id: string;
  /** What it tells: a function, a queue or a topic. */
  functionArn: string;
  events: string[];
  filter: KeyFilter;
  kind: NotificationKind;
  /** The same as `functionArn`. */
  destinationArn: string;
}
