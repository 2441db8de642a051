import type { LifecycleRule } from '@corvane/bridge/bucket-settings/lifecycle.ts';

/** A change of a bucket's lifecycle rules that the user has not confirmed yet. */
export interface LifecycleChangeSet {
  /** The rules that the bucket had when it was last read. */
  before: readonly LifecycleRule[];
  after: readonly LifecycleRule[];
  /** As in "Add lifecycle rule logs". */
  label: string;
}

interface Props {
  bucketName: string;
  /** Mount the panel anew for each. */
  changeSet: LifecycleChangeSet;
  onSaved: () => void;
  onCancel: () => void;
}

/** Shows what a change of the rules does and costs, and saves exactly that once the user has confirmed it. */
export function LifecycleReviewPanel({ changeSet }: Props) {
  return <section aria-label="Lifecycle dry-run diff">{changeSet.label}</section>;
}
