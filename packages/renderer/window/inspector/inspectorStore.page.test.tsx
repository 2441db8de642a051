/*
 * Runs the Inspector's store against the shared store of unsaved edits, with the confirming dialog
 * rendered on a page. Actions that would lose edits wait for an answer, which the tests give by
 * pressing the dialog's buttons. Both stores outlive a single test, so edits, the open state, the
 * selection and the tab are reset before each one.
 */
import { beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { QuestionHost } from '../../ui/index.ts';
import { type AccessSetting, accessEditsStore } from './accessEditsStore.ts';
import { confirmDiscardInspectorChanges } from './confirmDiscardInspectorChanges.ts';
import { inspectorStore } from './inspectorStore.ts';

const question = page.getByRole('alertdialog');
const answer = (name: string) => question.getByRole('button', { name }).click();

/**
 * Replaces all edits, so a call without settings leaves none. An entry counts as unsaved by being
 * in the list; its value is not compared with what was seen.
 */
const edit = (...settings: AccessSetting[]) =>
  accessEditsStore.setState({
    edits: settings.map((setting) => ({ setting, bucketName: 'photos', connection: '', value: 1, seen: 0 })),
  });
const edited = () => accessEditsStore.getState().edits.map(({ setting }) => setting);

beforeEach(() => {
  edit();
  // Closing asks only when the Inspector is open, and cycling from "acl" must lead to "policy".
  inspectorStore.setState({ open: true, selectedObjectKey: undefined, permissionsTab: 'acl' });
});

test('a step that would lose edits asks, and discards only what the user lets go', async () => {
  await render(<QuestionHost />);
  await expect(confirmDiscardInspectorChanges()).resolves.toBe(true);

  edit('policy');
  // Not awaited here, because the promise settles only once the question is answered.
  const closed = inspectorStore.getState().setOpen(false);
  await expect
    .element(question)
    .toHaveTextContent(
      'You have unsaved bucket policy changes. Discard them and continue? Cancel to keep editing.',
    );
  await answer('Cancel');
  await expect(closed).resolves.toBe(false);
  expect(inspectorStore.getState().open).toBe(true);
  expect(edited()).toEqual(['policy']);

  edit('cors', 'policy', 'acl');
  // Another object keeps the bucket's policy in place, so the question leaves that edit out.
  const selected = inspectorStore.getState().setSelectedObjectKey('a.txt');
  await expect.element(question).toHaveTextContent('You have unsaved Inspector changes (ACL, CORS).');
  await answer('Cancel');
  await expect(selected).resolves.toBe(false);

  // Here the policy would be lost too. The names follow the order of accessSettings, not the order
  // in which the edits were made.
  const left = inspectorStore.getState().setPermissionsTab('pab');
  await expect
    .element(question)
    .toHaveTextContent(
      'You have unsaved Inspector changes (bucket policy, ACL, CORS). Discard them and continue? Cancel to keep editing.',
    );
  await answer('Discard changes');
  await expect(left).resolves.toBe(true);
  expect(inspectorStore.getState().permissionsTab).toBe('pab');
  expect(edited()).toEqual([]);
});

test('the edits of a policy stay for another object of its bucket, and for those who come to them', async () => {
  edit('policy');
  // Going to the policy tab leaves policy edits out of the question, and there are no others, so
  // nothing is asked.
  await expect(inspectorStore.getState().cyclePermissionsTab()).resolves.toBe(true);
  expect(inspectorStore.getState().permissionsTab).toBe('policy');
  await expect(inspectorStore.getState().setSelectedObjectKey('a.txt')).resolves.toBe(true);
  expect(edited()).toEqual(['policy']);
});

test('each bucket has the policies that it had, the newest first, and ten are kept of all', () => {
  const store = inspectorStore.getState();
  store.clearPolicyHistory();
  const texts = (bucket: string) =>
    inspectorStore
      .getState()
      .policyHistory.filter((snapshot) => snapshot.bucket === bucket)
      .map(({ text }) => text);
  // Only two of the four are kept: the second "{}" repeats the newest snapshot, and the blank text
  // is ignored.
  for (const text of ['{}', '{}', ' ', '[]']) store.pushPolicySnapshot({ bucket: 'photos', text });
  // The same text at another endpoint is another bucket's policy, so it is no repetition.
  store.pushPolicySnapshot({ bucket: 'photos', endpoint: 'https://nas.example', text: '[]' });
  expect(texts('photos')).toEqual(['[]', '[]', '{}']);
  // Without an endpoint this matches only snapshots that have none.
  store.clearPolicyHistory({ bucket: 'photos' });
  expect(inspectorStore.getState().policyHistory).toMatchObject([
    { endpoint: 'https://nas.example', text: '[]', bytes: 2 },
  ]);
  // The limit is shared by all buckets, so ten for "logs" push out the last one of "photos".
  for (let count = 1; count <= 10; count++) store.pushPolicySnapshot({ bucket: 'logs', text: `${count}` });
  expect(texts('photos')).toEqual([]);
  expect(texts('logs')).toHaveLength(10);
});

test('a share of the room stays within its bounds', () => {
  const { setObjectPermissionsSplitRatio, setPolicyWorkspaceRatio } = inspectorStore.getState();
  const shares = () => {
    const { objectPermissionsSplitRatio, policyWorkspaceRatio } = inspectorStore.getState();
    return [objectPermissionsSplitRatio, policyWorkspaceRatio];
  };
  const set = (share: number) => {
    setObjectPermissionsSplitRatio(share);
    setPolicyWorkspaceRatio(share);
    return shares();
  };
  // Each bound differs by ratio, and NaN gives the usual share, not a bound.
  expect([0, 0.4, 2, Number.NaN].map(set)).toEqual([
    [0.2, 0.25],
    [0.4, 0.4],
    [0.8, 0.6],
    [0.65, 0.38],
  ]);
});
