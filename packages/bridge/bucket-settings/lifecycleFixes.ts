/** A lifecycle rule that stops a cost which would come back. */
export type LifecycleFix =
  | { kind: 'abort-mpu'; days: number }
  | {
      kind: 'noncurrent-expiration';
      noncurrentDays: number;
      /** How many old versions of an object stay in any case. */
      newerNoncurrentVersions?: number | undefined;
    }
  | { kind: 'expired-delete-markers' }
  | { kind: 'transition'; days: number; storageClass: 'INTELLIGENT_TIERING' | 'STANDARD_IA' }
  | {
      kind: 'log-expiration';
      days: number;
      /** Empty for the whole bucket. */
      prefix: string;
      noncurrentDays?: number | undefined;
    };

export interface LifecycleDiffLine {
  type: 'same' | 'remove' | 'add';
  text: string;
}

/** What a fix would make of a bucket's lifecycle configuration. */
export interface LifecycleFixPreview {
  fix: LifecycleFix;
  /** Whether an enabled rule does the same already, so that nothing would change. */
  noop: boolean;
  /** Of the new rule, or of the one that does the same. */
  ruleId: string;
  /** Whether another rule has the id that the new one would have got. */
  idCollision: boolean;
  existingRuleCount: number;
  resultingRuleCount: number;
  beforeJson: string;
  afterJson: string;
  addedRuleJson: string | null;
  /** Empty when nothing would change. */
  diff: LifecycleDiffLine[];
  /** Of the configuration that was read. With another one, the user has to look again. */
  fingerprint: string;
  warnings: string[];
}
