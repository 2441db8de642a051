import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';

/** An object that has got another key or bucket with all that it has; its original is gone. */
export interface MovedObject {
  /** The origin of a compatible server's endpoint, or "aws". */
  endpoint: string;
  from: ObjectAddress & { eTag: string | undefined };
  to: ObjectAddress & { eTag: string | undefined; versionId?: string | undefined };
}

/** Who is told of them, and tells those who have such an object open. */
export interface HearsOfMoves {
  tellMoved(move: MovedObject): void;
}
