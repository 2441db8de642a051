import type { SignedRequest } from './messages.ts';

/** An object to be received in one piece. */
export interface WholeObject {
  request: SignedRequest;
  size: number;
  /** Of the object's content, in hexadecimal digits; unless the storage's answer says that it is something else. */
  md5: string | undefined;
  partialPath: string;
  finalPath: string;
  /** Who may do what with it; what is usual here unless given. */
  mode: number | undefined;
  /** Whether the file must outlast a power cut also when it takes no other one's place. */
  isLasting: boolean | undefined;
}

/** What became of an object. */
export interface Outcome {
  /** How many bytes of the object are on the disk: in its place, or else in the partial file. */
  written: number;
  /** What the file was compared by; nothing unless it is in its place. */
  verification?: 'md5' | 'size';
  /** What users and programs have noted about it. */
  metadata?: Record<string, string>;
  /** How long the disk took to make a file, in milliseconds. */
  diskTime?: number;
}

/** For a thread that starts. */
export interface ObjectThreadData {
  /** All certificates to trust, as PEM. */
  ca: string[];
}

/** After a stop nothing more is asked of the thread. */
export type ToObjectThread = { id: number; object: WholeObject } | 'stop';

/** First, of a larger object, now and then how many of its bytes have arrived. */
export type FromObjectThread = { id: number } & ({ received: number } | { outcome: Outcome });
