import { createStore } from 'zustand';
import { connectionKey } from '../../connections/index.ts';

/**
 * The buckets that were opened by a link and are in no list, as somebody else owns them: each with the connection that can
 * read it.
 */
export const unlistedBucketsStore = createStore<{ opened: readonly string[] }>()(() => ({ opened: [] }));

const keyOf = (bucketName: string) => `${connectionKey()} ${bucketName}`;

/** Whether the window may show the bucket though the connection does not list it. */
export function isOpenedUnlisted(bucketName: string): boolean {
  return unlistedBucketsStore.getState().opened.includes(keyOf(bucketName));
}

/** Lets the window show the bucket until `forgetUnlisted`, whether it is listed or not. */
export function openUnlisted(bucketName: string): void {
  if (isOpenedUnlisted(bucketName)) return;
  unlistedBucketsStore.setState(({ opened }) => ({ opened: [...opened, keyOf(bucketName)] }));
}

/** For a bucket that is listed by now, or gone. */
export function forgetUnlisted(bucketName: string): void {
  if (!isOpenedUnlisted(bucketName)) return;
  const key = keyOf(bucketName);
  unlistedBucketsStore.setState(({ opened }) => ({ opened: opened.filter((each) => each !== key) }));
}
