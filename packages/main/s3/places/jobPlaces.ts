import type { Journey, Place } from './mirrors.ts';

/** All objects of a place, or only some of them. */
export interface SomeObjects extends Place {
  keys?: ReadonlySet<string> | undefined;
}

/** The places that an unfinished job brings objects from and to. */
export interface JobPlaces extends Journey {
  jobId: string;
  from: SomeObjects;
  to: SomeObjects;
  /**
   * "running", "resting" until the user goes on with it, or "ended": then all has moved that could, and the rest is still in its
   * old place.
   */
  state: 'running' | 'resting' | 'ended';
  /** Whether it takes the place of what others have at its destination. */
  replaces?: boolean;
  /** What users can do about it while it does not run, as a sentence. */
  remedy: string;
}

/** A place as who is signed in reaches it. */
export function placeOf(
  { identity }: { identity: { currentOwner(): { endpoint: string } | undefined } },
  bucketName: string,
  prefix = '',
  keys?: readonly string[],
): SomeObjects {
  const endpoint = identity.currentOwner()?.endpoint ?? 'aws';
  return { endpoint, bucketName, prefix, keys: keys && new Set(keys) };
}

/** Whether any key can be in both places. */
export function doMeet(one: SomeObjects, other: SomeObjects): boolean {
  if (one.endpoint !== other.endpoint || one.bucketName !== other.bucketName) return false;
  if (one.keys && other.keys) return !one.keys.isDisjointFrom(other.keys);
  const [{ prefix }, { prefix: otherPrefix, keys }] = one.keys ? [other, one] : [one, other];
  if (keys) return keys.values().some((key) => key.startsWith(prefix));
  return prefix.startsWith(otherPrefix) || otherPrefix.startsWith(prefix);
}
