/** Why replication rules cannot be saved as they are. */
export class ReplicationRuleError extends Error {
  readonly code = 'InvalidParameter';
}
