import { createStore } from 'zustand';

/** The settings that say who may reach a bucket, in the order in which the user is told of unsaved ones. */
export const accessSettings = {
  policy: 'bucket policy',
  acl: 'ACL',
  pab: 'Public Access Block',
  cors: 'CORS',
} as const;
export type AccessSetting = keyof typeof accessSettings;

/** What the user has made of such a setting and not saved. */
export interface AccessEdit {
  setting: AccessSetting;
  bucketName: string;
  /** From `connectionKey`: another server may have a bucket of that name. */
  connection: string;
  value: unknown;
  /** What the bucket had when he began. */
  seen: unknown;
}

interface AccessEdits {
  edits: readonly AccessEdit[];
  /** One for each change that is under way: what is being saved, if it was edited. It cannot be let go any more. */
  saving: readonly (AccessEdit | undefined)[];
}

/** Unsaved edits of who may reach a bucket. The dialog, the Inspector's cards and the policy workspace share them. */
export const accessEditsStore = createStore<AccessEdits>()(() => ({ edits: [], saving: [] }));

/** For a bucket that is gone. */
export function forgetAccessEdits(bucketName: string): void {
  accessEditsStore.setState(({ edits }) => ({
    edits: edits.filter((edit) => edit.bucketName !== bucketName),
  }));
}
