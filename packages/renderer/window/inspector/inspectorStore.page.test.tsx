import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { QuestionHost } from '../../ui/index.ts';
import { bucketPolicyDraftStore } from './bucketPolicyDraftStore.ts';
import { confirmDiscardInspectorChanges } from './confirmDiscardInspectorChanges.ts';
import { useRegisterDirtyEditor } from './dirtyEditorRegistry.ts';
import { inspectorStore } from './inspectorStore.ts';

const question = page.getByRole('alertdialog');
const answer = (name: string) => question.getByRole('button', { name }).click();

function Editor({ kind, discard }: { kind: 'acl' | 'cors'; discard: () => void }) {
  useRegisterDirtyEditor(kind, 'photos', true, discard);
  return null;
}

beforeEach(() => {
  bucketPolicyDraftStore.setState({ text: 'saved', original: 'saved' });
  inspectorStore.setState({ open: true, selectedObjectKey: undefined, permissionsTab: 'acl' });
});

test('a step that would lose edits asks, and discards only what the user lets go', async () => {
  const discard = vi.fn();
  const view = await render(<QuestionHost />);
  await expect(confirmDiscardInspectorChanges()).resolves.toBe(true);

  bucketPolicyDraftStore.setState({ text: 'edited' });
  const closed = inspectorStore.getState().setOpen(false);
  await expect
    .element(question)
    .toHaveTextContent(
      'You have unsaved bucket policy changes. Discard them and continue? Cancel to keep editing.',
    );
  await answer('Cancel');
  await expect(closed).resolves.toBe(false);
  expect(inspectorStore.getState().open).toBe(true);
  expect(bucketPolicyDraftStore.getState().text).toBe('edited');

  await view.rerender(
    <>
      <QuestionHost />
      <Editor kind="cors" discard={discard} />
      <Editor kind="acl" discard={discard} />
    </>,
  );
  const cycled = inspectorStore.getState().cyclePermissionsTab();
  await expect
    .element(question)
    .toHaveTextContent(
      'You have unsaved Inspector changes (bucket policy, ACL, CORS). Discard them and continue? Cancel to keep editing.',
    );
  await answer('Discard changes');
  await expect(cycled).resolves.toBe(true);
  expect(inspectorStore.getState().permissionsTab).toBe('policy');
  expect(bucketPolicyDraftStore.getState().text).toBe('saved');
  expect(discard).toHaveBeenCalledTimes(2);
  await expect(confirmDiscardInspectorChanges()).resolves.toBe(true);
});

test('another object can be selected while the policy of their bucket has edits', async () => {
  bucketPolicyDraftStore.setState({ text: 'edited' });
  await expect(inspectorStore.getState().setSelectedObjectKey('a.txt')).resolves.toBe(true);
  expect(bucketPolicyDraftStore.getState().text).toBe('edited');
});
