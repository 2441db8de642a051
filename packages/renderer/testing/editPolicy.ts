import { onTestFinished } from 'vitest';
import { accessEditsStore } from '../window/index.ts';

/** The policy of the bucket "photos" with an edit that is not saved. */
export function editPolicy(value = 'edited'): void {
  const edit = { setting: 'policy', bucketName: 'photos', connection: '', value, seen: '' } as const;
  accessEditsStore.setState({ edits: [edit] });
  onTestFinished(() => accessEditsStore.setState({ edits: [] }));
}

/** What is not saved of who may reach a bucket. */
export function unsavedEdits(): unknown[] {
  return accessEditsStore.getState().edits.map(({ value }) => value);
}
