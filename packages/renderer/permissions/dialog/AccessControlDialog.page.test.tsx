/*
 * Checks the access control dialog, and the Inspector's cards beside it, in a browser page with a
 * faked bridge. By default each permission request is recorded in `sent` and refused, and a test
 * that needs other answers replaces them with `answerApi`. Unsaved edits, running saves and the
 * endpoint are set directly in the shared stores, so tests that change them have to put them back.
 * The cases cover refused reads, refused saves, servers with fewer features, and closing or
 * changing tabs with work unfinished.
 */
import type { Api } from '@corvane/bridge/api.ts';
import type { CompatibleProfile } from '@corvane/bridge/connections/compatibleEndpoints.ts';
import { permissionRequests } from '@corvane/bridge/permissions/requests.ts';
import type { ReactNode } from 'react';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { connectionKey, credentialsStore, useProviderCapabilities } from '../../connections/index.ts';
import { answerApi, editPolicy, expectAccessible, inWindow, unsavedEdits } from '../../testing/index.ts';
import { QuestionHost } from '../../ui/index.ts';
import { accessEditsStore, inspectorStore, type ToolDialogProps } from '../../window/index.ts';
import { PermissionsPanel } from '../inspector/PermissionsPanel.tsx';
import { AccessControlDialog } from './AccessControlDialog.tsx';

const close = vi.fn();
/**
 * Names of the requests made, in order. It is compared with exact lists, so a superfluous or
 * repeated read fails a test too.
 */
let sent: string[];

beforeEach(() => {
  sent = [];
  close.mockReset();
  const refuse = (name: string) => async () => {
    sent.push(name);
    return { success: false, code: 'AccessDenied', error: 'Access Denied' };
  };
  const names = Object.keys(permissionRequests);
  // Takes the names from `permissionRequests` itself, so a request added there is refused and
  // recorded here without further work.
  answerApi(Object.fromEntries(names.map((name) => [name, refuse(name)])) as Partial<Api>);
});
// The store outlives a test, so what one test leaves in it would show up in the next.
afterEach(() => inspectorStore.setState(inspectorStore.getInitialState()));

function Screen({ tab }: { tab?: string }) {
  // `isOpen` stays true whatever `close` is told, so the dialog remains on the page after a close
  // was requested and a test can go on with it.
  const props: Partial<ToolDialogProps> = { bucketName: 'photos', isOpen: true, onOpenChange: close, tab };
  return (
    <>
      <AccessControlDialog {...(props as ToolDialogProps)} />
      <QuestionHost />
    </>
  );
}
const tab = (name: string) => page.getByRole('tab', { name });
const panel = (name: string) => page.getByRole('tabpanel', { name });
/** What would change the bucket. */
const changing = page
  .getByRole('button', { name: /^(Save|Delete|Enable|Add|Discard)/ })
  .or(page.getByRole('checkbox'))
  .or(page.getByRole('switch'));

test('each tab reads its own setting, and changes nothing while it may not be read', async () => {
  await render(inWindow(<Screen />));
  // The first entry is the permission the alert must name, the rest are the requests expected in
  // that order. ACL makes two reads, and its alert names the permission for the ownership
  // controls.
  const reads = {
    ACL: ['s3:GetBucketOwnershipControls', 'getBucketOwnershipControls', 'getBucketAcl'],
    'Bucket Policy': ['s3:GetBucketPolicy', 'getBucketPolicy'],
    'Public Access': ['s3:GetBucketPublicAccessBlock', 'getPublicAccessBlock'],
    CORS: ['s3:GetBucketCORS', 'getBucketCors'],
  };
  for (const [name, [permission, ...read]] of Object.entries(reads)) {
    await tab(name).click();
    await expect
      .element(panel(name).getByRole('alert'))
      .toHaveTextContent(`the permission ${permission} here`);
    expect(sent).toEqual(read);
    expect(changing.elements()).toEqual([]);
    await expectAccessible();
    // Emptied after each tab, so the next one is compared with its own requests alone.
    sent = [];
  }
  await tab('IAM Policy').click();
  await expect.element(panel('IAM Policy').getByText('IAM Policy JSON', { exact: true })).toBeVisible();
  // The IAM tab shows its JSON without asking the server for anything.
  expect(sent).toEqual([]);
});

test('the cards of the Inspector likewise', async () => {
  await render(inWindow(<PermissionsPanel bucketName="photos" openFullEditor={() => {}} />));
  for (const name of ['ACL', 'Policy', 'Public', 'CORS']) {
    await tab(name).click();
    await expect.element(panel(name).getByRole('alert')).toHaveTextContent(/the permission s3:Get\w+ here/);
    expect(changing.elements()).toEqual([]);
  }
});

// Each row holds the tab to open, the name of the setting in the edits store, the edited value and
// the permission that a refused save must name.
test.each([
  ['acl', 'acl', { cannedAcl: 'private', grants: [] }, 's3:PutBucketAcl'],
  ['bucket-policy', 'policy', '{"Version": "2012-10-17", "Statement": []}', 's3:PutBucketPolicy'],
  ['public-access-block', 'pab', { BlockPublicAcls: true }, 's3:PutBucketPublicAccessBlock'],
  ['cors', 'cors', '[{}]', 's3:PutBucketCORS'],
] as const)(
  'a change in the tab "%s" that is not made says why',
  async (name, setting, value, permission) => {
    // The reads succeed with empty settings, so that the editors open, and just the four writes
    // fail with the given code. Calling it again swaps the answers under the rendered dialog.
    const refuse = (code: string, error: string) => {
      const answer = async () => ({ success: false, code, error }) as const;
      answerApi({
        getBucketOwnershipControls: async () => ({ success: true, ownership: 'ObjectWriter' }),
        getBucketAcl: async () => ({ success: true, acl: { owner: { id: 'ada' }, grants: [] } }),
        getBucketPolicy: async () => ({ success: true, policy: null }),
        getPublicAccessBlock: async () => ({ success: true, config: null }),
        getBucketCors: async () => ({ success: true, rules: [] }),
        putBucketAcl: answer,
        putBucketPolicy: answer,
        putPublicAccessBlock: answer,
        putBucketCors: answer,
      });
    };
    // Stands in the store before the dialog is rendered, so there is something to save without
    // typing. It carries the current `connectionKey()`, as edits are kept per connection.
    const edit = { setting, bucketName: 'photos', connection: connectionKey(), value, seen: '[]' };
    accessEditsStore.setState({ edits: [edit] });
    onTestFinished(() => accessEditsStore.setState({ edits: [] }));
    refuse('AccessDenied', 'Access Denied');
    await render(inWindow(<Screen tab={name} />));
    const save = page.getByRole('button', { name: /^Save/ });
    await save.click();
    await expect.element(page.getByText(`the permission ${permission} here`).first()).toBeVisible();
    // This message names an action itself, and that one must be shown. In the `acl` row the notice
    // changes from `s3:PutBucketAcl` to `s3:GetBucketLocation`.
    refuse('AccessDenied', 'Ada is not authorized to perform: s3:GetBucketLocation on resource: photos');
    await save.click();
    await expect.element(page.getByText('the permission s3:GetBucketLocation here').first()).toBeVisible();
    // S3 has taken it.
    refuse('NotToldYet', 'S3 still reports the earlier one.');
    await save.click();
    // The code `NotToldYet` must read as waiting, not as a missing permission.
    await expect.element(page.getByText('Waiting for S3 to report the change')).toBeVisible();
  },
);

/** The provider is known before anything of a bucket can be opened. */
function OnceKnown({ children }: { children: ReactNode }) {
  // Draws nothing until the faked analysis has answered. Without it the tabs could mount first and
  // put their reads into `sent`.
  return useProviderCapabilities().profile && children;
}

test('what a server lacks is not asked of it, and what it has in part says so', async () => {
  // Neither `iamPolicy` nor `publicAccessBlock` is listed, yet both tabs are expected to be
  // unavailable: a capability that is not mentioned counts as lacking.
  const capabilities = {
    acl: { status: 'partial', note: 'Only private and public-read.' },
    bucketPolicy: { status: 'unsupported' },
    cors: { status: 'unsupported' },
  };
  const profile = { label: 'Garage', capabilities } as unknown as CompatibleProfile;
  answerApi({ compatibleEndpointAnalyze: async () => ({ success: true, profile }) as never });
  credentialsStore.setState({ endpointUrl: 'https://garage.example.com' });
  onTestFinished(() => {
    credentialsStore.setState({ endpointUrl: undefined });
  });
  for (const [asked, name] of [
    ['bucket-policy', 'Bucket Policy'],
    ['iam-policy', 'IAM Policy'],
    ['public-access-block', 'Public Access'],
    ['cors', 'CORS'],
  ]) {
    const { unmount } = await render(
      inWindow(
        <OnceKnown>
          <Screen tab={asked!} />
        </OnceKnown>,
      ),
    );
    await expect
      .element(page.getByTestId('provider-unsupported-notice'))
      .toHaveTextContent(`${name} is unavailable for this connection`);
    // Has to come before the ACL tab is opened below, since that one is supported in part and may
    // read its setting.
    expect(sent).toEqual([]);
    if (asked === 'cors') {
      await tab('ACL').click();
      await expect
        .element(page.getByTestId('provider-capability-hint'))
        .toHaveTextContent('Partially supported by Garage: Only private and public-read.');
    }
    // Each round renders a dialog of its own, and two at once would make the queries by test id
    // ambiguous.
    await unmount();
  }
});

test('unsaved edits stay until the user lets them go, and nothing closes during a save', async () => {
  editPolicy();
  await render(inWindow(<Screen />));
  // The dialog looks at the length of `saving` alone, so one undefined entry is enough to count as
  // a running save.
  accessEditsStore.setState({ saving: [undefined] });
  await userEvent.keyboard('{Escape}');
  accessEditsStore.setState({ saving: [] });
  const question = page.getByRole('alertdialog');
  // Cancel must leave both the dialog and the edit, so the second round meets the same question
  // again and then lets the edit go.
  for (const [answer, left] of [
    ['Cancel', ['edited']],
    ['Discard changes', []],
  ] as const) {
    // In the first round this covers the Escape pressed during the save, in the second the answer
    // "Cancel".
    expect(close).not.toHaveBeenCalled();
    await page.getByRole('button', { name: 'Close', exact: true }).click();
    await expect.element(question).toHaveTextContent('You have unsaved bucket policy changes.');
    await question.getByRole('button', { name: answer }).click();
    await expect.element(question).not.toBeInTheDocument();
    expect(unsavedEdits()).toEqual(left);
  }
  expect(close).toHaveBeenCalledExactlyOnceWith(false);
});

test('a statement that is being filled in is not lost by Escape or another tab, and an untouched form holds nobody up', async () => {
  answerApi({ getBucketPolicy: async () => ({ success: true, policy: null }) });
  await render(inWindow(<Screen tab="bucket-policy" />));
  await page.getByRole('button', { name: 'Builder' }).click();
  await page.getByRole('button', { name: 'Add Statement' }).click();
  const sid = page.getByLabelText('Statement ID (Sid) — optional');
  await expect.element(sid).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  // Nothing was typed yet, so the form is left without a question and the first close is recorded.
  await expect.poll(() => close.mock.calls).toEqual([[false]]);

  await sid.fill('Readers');
  await userEvent.keyboard('{Escape}');
  const question = page.getByRole('alertdialog');
  await expect.element(question).toHaveTextContent('You have not finished "New Statement".');
  await question.getByRole('button', { name: 'Cancel' }).click();
  await expect.element(sid).toHaveFocus();
  await expect.element(sid).toHaveValue('Readers');
  // Still the one call from the untouched form; Cancel has added none.
  expect(close).toHaveBeenCalledOnce();

  // Leaving the tab asks the same question as closing, and Cancel must keep both the tab and what
  // was typed.
  await tab('CORS').click();
  await question.getByRole('button', { name: 'Cancel' }).click();
  await expect.element(question).not.toBeInTheDocument();
  await expect.element(sid).toHaveValue('Readers');
  await userEvent.keyboard('{Escape}');
  await question.getByRole('button', { name: 'Discard changes' }).click();
  // The second `[false]` comes after one answer: an unfinished form is no entry in the edits
  // store, so no further question follows.
  await expect.poll(() => close.mock.calls).toEqual([[false], [false]]);
});
