import { createStore } from 'zustand';

interface BucketPolicyDraft {
  bucket: string | undefined;
  /** What stands in the editor; it is unsaved while it differs from the original. */
  text: string;
  original: string;
  /** Whether the original is the bucket's own policy already. */
  loaded: boolean;
}

/** What the user writes into the bucket policy editor. */
export const bucketPolicyDraftStore = createStore<BucketPolicyDraft>()(() => ({
  bucket: undefined,
  text: '',
  original: '',
  loaded: false,
}));
