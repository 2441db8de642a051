/** A kind of thing that happens to objects, and what S3 can tell of it: first all, then each by itself. */
interface S3EventCategory {
  /**
   * Not always the middle part of the event's name: "s3:ObjectTagging:Put" belongs to "Tagging",
   * and "Lifecycle" holds both LifecycleExpiration and LifecycleTransition events. Look the
   * category up with `categoryOfEvent` instead of cutting it out of the name.
   */
  id: S3EventCategoryId;
  label: string;
  description: string;
  /**
   * The values are S3's own names for events and must match them to the letter, since the lookups
   * below compare whole strings.
   */
  events: readonly { value: string; label: string }[];
}

/**
 * A new category needs its id here and an entry in `S3_EVENT_CATEGORIES`; the compiler rejects an
 * entry with an unknown id, but does not notice an id without an entry.
 */
export type S3EventCategoryId =
  | 'ObjectCreated'
  | 'ObjectRemoved'
  | 'ObjectRestore'
  | 'Replication'
  | 'Tagging'
  | 'Lifecycle'
  | 'IntelligentTiering';

/**
 * Both lookups below search this list from the top and take the first match, so an event should
 * stand in it only once. "s3:LifecycleTransition" and "s3:IntelligentTiering" have no wildcard
 * form here, and "All Expiration Events" does not include the transition.
 */
export const S3_EVENT_CATEGORIES: readonly S3EventCategory[] = [
  {
    id: 'ObjectCreated',
    label: 'Object Created',
    description: 'Triggered when objects are added to the bucket',
    events: [
      { value: 's3:ObjectCreated:*', label: 'All Create Events' },
      { value: 's3:ObjectCreated:Put', label: 'PUT' },
      { value: 's3:ObjectCreated:Post', label: 'POST' },
      { value: 's3:ObjectCreated:Copy', label: 'Copy' },
      { value: 's3:ObjectCreated:CompleteMultipartUpload', label: 'Multipart Upload Complete' },
    ],
  },
  {
    id: 'ObjectRemoved',
    label: 'Object Removed',
    description: 'Triggered when objects are deleted from the bucket',
    events: [
      { value: 's3:ObjectRemoved:*', label: 'All Remove Events' },
      { value: 's3:ObjectRemoved:Delete', label: 'Delete' },
      { value: 's3:ObjectRemoved:DeleteMarkerCreated', label: 'Delete Marker Created' },
    ],
  },
  {
    id: 'ObjectRestore',
    label: 'Object Restore',
    description: 'Triggered when objects are restored from Glacier',
    events: [
      { value: 's3:ObjectRestore:*', label: 'All Restore Events' },
      { value: 's3:ObjectRestore:Post', label: 'Restore Initiated' },
      { value: 's3:ObjectRestore:Completed', label: 'Restore Completed' },
      { value: 's3:ObjectRestore:Delete', label: 'Restored Copy Deleted' },
    ],
  },
  {
    id: 'Replication',
    label: 'Replication',
    description: 'Triggered during cross-region or same-region replication',
    events: [
      { value: 's3:Replication:*', label: 'All Replication Events' },
      { value: 's3:Replication:OperationFailedReplication', label: 'Replication Failed' },
      { value: 's3:Replication:OperationMissedThreshold', label: 'Missed SLA Threshold' },
      { value: 's3:Replication:OperationReplicatedAfterThreshold', label: 'Replicated After Threshold' },
      { value: 's3:Replication:OperationNotTracked', label: 'Not Tracked' },
    ],
  },
  {
    id: 'Tagging',
    label: 'Object Tagging',
    description: 'Triggered when object tags are modified',
    events: [
      { value: 's3:ObjectTagging:*', label: 'All Tagging Events' },
      { value: 's3:ObjectTagging:Put', label: 'Tags Added/Modified' },
      { value: 's3:ObjectTagging:Delete', label: 'Tags Removed' },
    ],
  },
  {
    id: 'Lifecycle',
    label: 'Lifecycle',
    description: 'Triggered by S3 Lifecycle configuration actions',
    events: [
      { value: 's3:LifecycleExpiration:*', label: 'All Expiration Events' },
      { value: 's3:LifecycleExpiration:Delete', label: 'Object Deleted by Lifecycle' },
      { value: 's3:LifecycleExpiration:DeleteMarkerCreated', label: 'Delete Marker by Lifecycle' },
      { value: 's3:LifecycleTransition', label: 'Storage Class Transition' },
    ],
  },
  {
    id: 'IntelligentTiering',
    label: 'Intelligent-Tiering',
    description: 'Triggered when objects move to Archive Access tier',
    events: [{ value: 's3:IntelligentTiering', label: 'Archive Access Tier Change' }],
  },
];

/** The category of an event such as "s3:ObjectCreated:Put"; nothing for one that is in none. */
export function categoryOfEvent(eventType: string): S3EventCategoryId | undefined {
  // Only whole values match, wildcards among them: "s3:ObjectCreated:*" is found because it is
  // listed itself, while an event that is not listed, such as "s3:ObjectAcl:Put", gives undefined.
  return S3_EVENT_CATEGORIES.find(({ events }) => events.some(({ value }) => value === eventType))?.id;
}

/** What users read for an event. */
export function s3EventLabel(eventType: string): string {
  const events = S3_EVENT_CATEGORIES.flatMap((category) => category.events);
  // An event that is not listed is shown by its name without the prefix: "s3:ObjectAcl:Put"
  // becomes "ObjectAcl:Put".
  return events.find(({ value }) => value === eventType)?.label ?? eventType.replace('s3:', '');
}

/** Whether hearing of one event includes hearing of the other, as "s3:ObjectCreated:*" includes "s3:ObjectCreated:Put". */
export function coversEvent(general: string, special: string): boolean {
  // Only the star is cut off, so "s3:ObjectCreated:*" leaves "s3:ObjectCreated:", and the colon
  // keeps out names that merely begin alike. The order of the arguments matters:
  // "s3:ObjectCreated:Put" does not cover the wildcard.
  return general === special || (general.endsWith(':*') && special.startsWith(general.slice(0, -1)));
}
