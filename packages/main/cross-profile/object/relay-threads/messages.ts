import type { SignedRequest } from '../../../transfers/index.ts';

/** A part of an object that one server is to send and another one to get. */
export interface Relay {
  get: SignedRequest;
  put: SignedRequest;
  /** The object's, as the source's server tells it. */
  eTag: string | undefined;
  length: number;
}

export interface ToRelayThread {
  id: number;
  relay: Relay;
}

export interface FromRelayThread {
  id: number;
  /** The ETag of the part at the destination; none when anything went wrong on the way. */
  eTag: string | undefined;
}

/** All certificates to trust, as PEM. */
export interface RelayThreadData {
  sourceCa: string[];
  destinationCa: string[];
}
