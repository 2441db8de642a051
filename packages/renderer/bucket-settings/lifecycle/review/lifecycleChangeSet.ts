import type { LifecycleRule } from '@corvane/bridge/bucket-settings/lifecycle.ts';

/** A change of a bucket's lifecycle rules that the user has not confirmed yet. */
export interface LifecycleChangeSet {
  /** The rules that the bucket had when it was last read. */
  before: readonly LifecycleRule[];
  /** The rules after the change. One that stays as it is, is the record that `before` has. */
  after: readonly LifecycleRule[];
  /** As in "Add lifecycle rule logs". */
  label: string;
}
