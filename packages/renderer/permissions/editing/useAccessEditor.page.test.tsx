/*
 * Drives `useAccessEditor` in a browser page through a bare textarea and a Save button, with
 * policies held in a plain record. `Screen` reads the policy and hands its data and `refetch` to
 * `Editor`, whose saves go through `editor.replace`. The answering `putBucketPolicy` compares what
 * the user has seen with the record, so a test provokes a conflict by writing to the record
 * directly. Edits live in a store outside the components and outlast unmounting, which is why they
 * are emptied before each test.
 */
import { beforeEach, expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { SettingReading, useSettingChange } from '../../bucket-settings/index.ts';
import { credentialsStore } from '../../connections/index.ts';
import { answerApi, inWindow, unsavedEdits } from '../../testing/index.ts';
import { QuestionHost } from '../../ui/index.ts';
import { accessEditsStore, inspectorStore } from '../../window/index.ts';
import { usePutBucketPolicy } from '../bucket-policy/bucketPolicyChanges.ts';
import { useGetBucketPolicy } from '../bucket-policy/useGetBucketPolicy.ts';
import { useAccessEditor } from './useAccessEditor.ts';

/** The buckets' policies. */
let buckets: Record<string, string>;

function Screen({ bucketName }: { bucketName: string }) {
  const reading = useGetBucketPolicy(bucketName);
  return (
    <SettingReading reading={reading} what="policy" permission="s3:GetBucketPolicy" loadingText="Loading">
      {(data) => <Editor bucketName={bucketName} data={data} refetch={reading.refetch} />}
    </SettingReading>
  );
}

interface EditorProps {
  bucketName: string;
  data: { policy: string | null };
  refetch: ReturnType<typeof useGetBucketPolicy>['refetch'];
}

function Editor(props: EditorProps) {
  const editor = useAccessEditor({
    ...props,
    setting: 'policy',
    // A bucket without a policy is edited as empty text, so the textarea and the comparison with
    // `seen` deal in strings only.
    toValue: ({ policy }) => policy ?? '',
    describe: (text) => `It says ${text}.`,
  });
  const put = usePutBucketPolicy();
  const { run } = useSettingChange(async () => {
    const { bucketName } = props;
    // `seen` is taken from `replace` as it sends, not from the editor: once the user agrees to
    // replace what others made, it has to be their text, or the put would be refused again.
    const isMade = await editor.replace((seen) => put({ bucketName, policy: editor.value, seen }));
    // A cancelled question makes `replace` answer false, and then there is no notice to hand on.
    return isMade ? { title: 'Saved' } : undefined;
  });
  return (
    <>
      <textarea
        aria-label="Policy"
        value={editor.value}
        onChange={(event) => editor.change(event.target.value)}
      />
      <button type="button" onClick={run}>
        Save
      </button>
    </>
  );
}

/**
 * The key stays the same for every bucket, so a rerender changes the bucket under a living editor
 * instead of mounting a new one. Questions appear only where a `QuestionHost` is rendered beside
 * it.
 */
const show = (bucketName: string) =>
  inWindow([<Screen key="screen" bucketName={bucketName} />, <QuestionHost key="questions" />]);
const field = page.getByLabelText('Policy');
const save = page.getByRole('button', { name: 'Save', exact: true });

beforeEach(() => {
  accessEditsStore.setState({ edits: [] });
  buckets = { photos: 'old', logs: 'theirs' };
  answerApi({
    getBucketPolicy: async ({ bucketName }) => ({ success: true, policy: buckets[bucketName]! }),
    async putBucketPolicy({ bucketName, policy, seen }) {
      // Writes only over what the caller has seen: with 'changed' in the record and 'old' as
      // `seen`, the put is refused and the record stays as it is.
      if (seen !== buckets[bucketName]) return { success: false, code: 'SettingsChanged', error: 'Changed.' };
      buckets[bucketName] = policy;
      return { success: true };
    },
  });
});

test('an edit waits for its bucket on its connection, and shows nowhere else', async () => {
  const { rerender, unmount } = await render(show('photos'));
  await field.fill('new');
  await rerender(show('logs'));
  await expect.element(field).toHaveValue('theirs');
  // The edit carries the connection it was made on. Under another endpoint it no longer matches,
  // so the field falls back to what was read, 'old', and finds 'new' again once the endpoint is
  // back.
  credentialsStore.setState({ endpointUrl: 'https://nas.example' });
  await rerender(show('photos'));
  await expect.element(field).toHaveValue('old');
  credentialsStore.setState({ endpointUrl: undefined });
  await expect.element(field).toHaveValue('new');
  await unmount();

  // This is a new mount, so the 'new' that gets saved can only come from the store.
  await render(show('photos'));
  await save.click();
  await expect.element(page.getByText('Saved')).toBeVisible();
  expect(buckets).toEqual({ photos: 'new', logs: 'theirs' });
  expect(unsavedEdits()).toEqual([]);
  await expect.element(field).toHaveValue('new');
  // 'newer' differs from the saved 'new' and becomes an edit; typing 'new' again equals what was
  // seen, so `change` drops the edit instead of keeping one without a difference.
  await field.fill('newer');
  await field.fill('new');
  expect(unsavedEdits()).toEqual([]);
});

test('what others have changed meanwhile is shown, and replaced only when the user says so', async () => {
  await render(show('photos'));
  await field.fill('new');
  const question = page.getByRole('alertdialog');
  // Cancel leaves both the bucket and the edit alone, so the second round meets the same conflict,
  // with the edit still based on 'old'.
  for (const answer of ['Cancel', 'Replace it']) {
    buckets.photos = 'changed';
    await save.click();
    await expect.element(question).toHaveTextContent('The bucket policy of photos was changed elsewhere');
    await expect.element(question).toHaveTextContent('It says changed.');
    expect(buckets.photos).toBe('changed');
    await question.getByRole('button', { name: answer }).click();
    await expect.element(question).not.toBeInTheDocument();
    // Holds for both answers: after Cancel it is the kept edit, after the replacement it is what
    // the bucket has.
    await expect.element(field).toHaveValue('new');
  }
  await expect.element(page.getByText('Saved')).toBeVisible();
  expect(buckets.photos).toBe('new');
});

test('what is typed during a save stays, as a change of what was saved', async () => {
  // Holds the put open until `write()` is called, so that typing surely happens while the save is
  // under way.
  const { promise: written, resolve: write } = Promise.withResolvers<void>();
  answerApi({
    async putBucketPolicy({ bucketName, policy }) {
      await written;
      buckets[bucketName] = policy;
      return { success: true };
    },
  });
  await render(show('photos'));
  await field.fill('new');
  await save.click();
  await field.fill('newer');
  write();
  await expect.element(page.getByText('Saved')).toBeVisible();
  await expect.element(field).toHaveValue('newer');
  // The save sent 'new', the text at the click. Typing 'newer' put another edit in the store, so
  // `replace` keeps it and moves its `seen` from 'old' to 'new'. Left at 'old', the next save
  // would look like a conflict with the user's own change.
  expect(accessEditsStore.getState().edits).toMatchObject([{ value: 'newer', seen: 'new' }]);
});

test('who switches to another server while a question is open takes nothing along', async () => {
  await render(show('photos'));
  await field.fill('new');
  buckets.photos = 'changed';
  await save.click();
  const question = page.getByRole('alertdialog');
  await expect.element(question).toHaveTextContent('It says changed.');
  // The question was asked on the first connection; agreeing to it now must not write through the
  // second.
  credentialsStore.setState({ endpointUrl: 'https://nas.example' });
  onTestFinished(() => void credentialsStore.setState({ endpointUrl: undefined }));
  await question.getByRole('button', { name: 'Replace it' }).click();
  await expect.element(page.getByText('You have switched to another connection meanwhile.')).toBeVisible();
  expect(buckets.photos).toBe('changed');
  // The filter leaves entries that name an endpoint, so nothing may have been recorded for the
  // server switched to.
  expect(inspectorStore.getState().policyHistory.filter(({ endpoint }) => endpoint)).toEqual([]);
});

test('what was saved and cannot be read any more is neither unsaved nor shown as it was before', async () => {
  await render(show('photos'));
  await field.fill('new');
  answerApi({
    async putBucketPolicy({ bucketName, policy }) {
      buckets[bucketName] = policy;
      const denied = { success: false as const, code: 'AccessDenied', error: 'Access Denied' };
      // Reading is denied only from the moment of the write. The refetch after the save therefore
      // fails while the query still holds 'old', which `replace` has to reset, or the field would
      // show it as the bucket's policy.
      answerApi({ getBucketPolicy: async () => denied });
      return { success: true };
    },
  });
  await save.click();
  await expect.element(page.getByText('Saved')).toBeVisible();
  await expect.element(page.getByText('You are not allowed to read the policy')).toBeVisible();
  expect(field.query()).toBeNull();
  expect(unsavedEdits()).toEqual([]);
});
