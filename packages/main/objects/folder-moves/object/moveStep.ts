/** What has shown that a copy is right: the strongest that both objects offer. */
export type Evidence = 'checksum' | 'etag' | 'size';

/**
 * How far an object has come on its way, as a line of the journal. The last step of an object tells the next run how to go on
 * with it, also days later.
 */
export interface MoveStep {
  /** The object's key in the folder that is moved. */
  k: string;
  /**
   * "copying": the copy may have been made or not. "mpu": so may the one in parts, and some of these may lie around.
   * "verified": the copy is there and right, and only the original has to go. "deleted": moved. "done": there was nothing to
   * move. "failed": what is at the destination is none of this job's doing, so it is taken up from the start.
   */
  s: 'copying' | 'mpu' | 'verified' | 'deleted' | 'done' | 'failed';
  /** The ETag of the original, with its quotes. */
  e?: string | undefined;
  /** The object's size in bytes. */
  z?: number | undefined;
  /** The ETag of the verified copy. */
  d?: string | undefined;
  v?: Evidence | undefined;
  /** An identical object was at the destination before. */
  a?: true | undefined;
  /** Of a copy in parts. */
  u?: string | undefined;
}
