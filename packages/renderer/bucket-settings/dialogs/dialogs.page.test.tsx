/*
 * Opens the two bucket dialogs in a browser and checks what they read, show and do with keyboard,
 * clicks and toasts. Before each test the setup answers the bucket setting requests with a refusal
 * and notes their names in `sent`, so a test can tell from that list which sections were mounted.
 * Tests that need a readable setting put their own answers in place before they render. The
 * dialogs are controlled: `isOpen` stays true and `close` only records the wish to close, so a
 * dialog remains on the page after it asked to be closed.
 */
import type { Api } from '@corvane/bridge/api.ts';
import { bucketSettingsRequests } from '@corvane/bridge/bucket-settings/requests.ts';
import type { CompatibleProfile } from '@corvane/bridge/connections/compatibleEndpoints.ts';
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { Fragment, type ReactNode } from 'react';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { credentialsStore, useProviderCapabilities } from '../../connections/index.ts';
import { answerApi, expectAccessible, inWindow, untilStill } from '../../testing/index.ts';
import type { ToolDialogProps } from '../../window/index.ts';
import { AdvancedFeaturesDialog } from './AdvancedFeaturesDialog.tsx';
import { BucketSettingsDialog } from './BucketSettingsDialog.tsx';

/**
 * The keys serve twice: they pick the component, and they are the words expected before the
 * bucket's name in the dialog's accessible name, as in "Bucket Settings — films".
 */
const dialogs = { 'Bucket Settings': BucketSettingsDialog, 'Advanced Features': AdvancedFeaturesDialog };
const close = vi.fn();
/** What the tabs have sent. The block above them reads the encryption, whichever is shown. */
let sent: string[];

// The refusals look up `sent` when they are called, not when they are made. That is why a test may
// put a new empty array there midway and still catch what comes later.
beforeEach(() => {
  sent = [];
  close.mockReset();
  const refuse = (name: string) => async () => {
    // The name is noted before the answer is given, so a request counts even though it is refused.
    // One that was sent twice would stand in the list twice.
    if (name !== 'getBucketEncryption') sent.push(name);
    return { success: false, code: 'AccessDenied', error: 'Access Denied' };
  };
  const names = Object.keys(bucketSettingsRequests);
  answerApi(Object.fromEntries(names.map((name) => [name, refuse(name)])) as Partial<Api>);
});

/**
 * Gives only the props these tests need, hence the cast. Without `tab` the dialog falls back to
 * its first tab.
 */
function dialog(title: keyof typeof dialogs, tab?: string) {
  const Dialog = dialogs[title];
  const props: Partial<ToolDialogProps> = { bucketName: 'films', isOpen: true, onOpenChange: close, tab };
  return <Dialog {...(props as ToolDialogProps)} />;
}
const tab = (name: string) => page.getByRole('tab', { name });
/**
 * A locator is looked up anew at each use, so this follows the selection as it moves from tab to
 * tab.
 */
const shown = page.getByRole('tab', { selected: true });

// The last case asks for a tab that Advanced Features does not have: 'replication' matches none of
// its values, so `tabs[0]` is shown, which is Acceleration. The case without a tab ends at the
// first one in the same way.
test.each([
  ['Bucket Settings', undefined, 'Versioning', 'getBucketVersioning'],
  ['Bucket Settings', 'replication', 'Replication', 'getBucketReplication'],
  ['Advanced Features', 'objectlock', 'Lock', 'getObjectLockConfiguration'],
  ['Advanced Features', 'replication', 'Acceleration', 'getBucketAccelerateConfiguration'],
] as const)('%s, asked for %s, shows and reads %s alone', async (title, asked, label, read) => {
  await render(inWindow(dialog(title, asked)));
  await expect.element(page.getByRole('dialog', { name: `${title} — films` })).toBeVisible();
  await expect.element(shown).toHaveAccessibleName(label);
  // Polled, since the request leaves only after the section has mounted. The list must hold this
  // one name, so a read by a hidden section would break the match.
  await expect.poll(() => sent).toEqual([read]);
  await expectAccessible();
});

// The labels are opened in the order in which they stand here. The names of each list must be in
// alphabetical order, because they are compared with a sorted copy of `sent`.
test.each<[title: keyof typeof dialogs, reads: Record<string, string[]>]>([
  [
    'Bucket Settings',
    {
      Versioning: ['getBucketVersioning'],
      Lifecycle: ['getBucketLifecycleConfiguration'],
      Notifications: ['getBucketNotificationConfiguration'],
      Replication: ['getBucketReplication'],
      Inventory: ['listBucketInventoryConfigurations'],
      Index: ['getS3MetadataStatus'],
    },
  ],
  [
    'Advanced Features',
    {
      Acceleration: ['getBucketAccelerateConfiguration'],
      'Requester Pays': ['getBucketRequestPayment', 'getRequesterPaysAcceptance'],
      Tags: ['getBucketTagging'],
      Logging: ['getBucketLogging'],
      Lock: ['getObjectLockConfiguration'],
      Tiering: ['listBucketIntelligentTieringConfigurations'],
      'Access Pts': ['listAccessPoints'],
      Accounts: [],
    },
  ],
])('%s reads each setting when its tab is opened, and nothing else', async (title, reads) => {
  await render(inWindow(dialog(title)));
  // The first label is already shown when the dialog opens, so its read comes from the opening and
  // the click changes nothing. For Accounts the list is empty: opening it must not have sent a
  // request.
  for (const [label, read] of Object.entries(reads)) {
    await tab(label).click();
    await expect.element(page.getByRole('tabpanel', { name: label })).toBeVisible();
    await expect.poll(() => sent.toSorted()).toEqual(read);
    // Emptied only after the reads of this tab have come in. A further request that arrives later
    // lands in the list of the next tab and fails the comparison there.
    sent = [];
  }
});

// Stands for closing and reopening a dialog while the cache lives on. Each list is in alphabetical
// order, as the requests are sorted before they are compared.
test.each([
  ['Bucket Settings', 'versioning', ['getBucketEncryption', 'getBucketVersioning', 'listObjectVersions']],
  ['Advanced Features', 'tagging', ['getBucketTagging']],
  ['Advanced Features', 'logging', ['getBucketLogging']],
  ['Advanced Features', 'objectlock', ['getObjectLockConfiguration']],
] as const)('%s, opened again on %s, shows what others have changed since', async (title, tab, reads) => {
  const asked: string[] = [];
  // One reply serves all the reads: it has the fields of every answer at once, and each section
  // takes those it knows.
  const reply = {
    ...{ success: true, encryption: null, status: 'Enabled', mfaDelete: 'Disabled' },
    ...{ versions: [], deleteMarkers: [], tags: [], logging: null, configuration: null },
  };
  // `push` returns the new length, which is at least 1 and so truthy; the expression therefore
  // notes the name and then gives the reply.
  const answers = reads.map((name) => [name, async () => asked.push(name) && reply]);
  answerApi(Object.fromEntries(answers) as Partial<Api>);
  // As in the window, what was read can be shown again for a while.
  const client = new QueryClient({ defaultOptions: { queries: { staleTime: 300_000 } } });
  // A new key makes React drop the old dialog and mount a fresh one, while the client above it
  // keeps its cache. With the same key the second rendering would only update the open dialog.
  const screen = (opening: number) => (
    <QueryClientProvider client={client}>
      <Fragment key={opening}>{dialog(title, tab)}</Fragment>
    </QueryClientProvider>
  );
  const { rerender } = await render(inWindow(screen(1)));
  await expect.poll(() => asked.toSorted()).toEqual(reads);
  await rerender(inWindow(screen(2)));
  // Every name must now be there twice, so ['getBucketTagging'] becomes ['getBucketTagging',
  // 'getBucketTagging']. If the second opening were served from the cache, which counts as fresh
  // for five minutes, each would be there once.
  await expect.poll(() => asked.toSorted()).toEqual(reads.flatMap((name) => [name, name]));
});

/** The provider is known before anything of a bucket can be opened. */
function OnceKnown({ children }: { children: ReactNode }) {
  // Renders nothing until there is a profile. A dialog mounted earlier could send a read before it
  // is known that the server lacks the feature, and `sent` has to stay empty.
  return useProviderCapabilities().profile && children;
}

test.each(['Replication', 'Metrics'])(
  'what the server of a connection lacks cannot be chosen, and nothing is asked of it: %s',
  async (lacking) => {
    const supported = { status: 'supported' };
    // Only two capabilities are listed; those that are absent count as lacking, which blocks the
    // five tabs named below.
    const profile = { label: 'Garage', capabilities: { versioning: supported, lifecycle: supported } };
    answerApi({
      compatibleEndpointAnalyze: async () =>
        ({ success: true, profile: profile as unknown as CompatibleProfile }) as never,
    });
    credentialsStore.setState({ endpointUrl: 'https://garage.example.com' });
    // The store outlives the test, so the endpoint is taken out again even if an expectation
    // fails.
    onTestFinished(() => {
      credentialsStore.setState({ endpointUrl: undefined });
    });

    await render(inWindow(<OnceKnown>{dialog('Bucket Settings', lacking.toLowerCase())}</OnceKnown>));
    const reason = 'Not supported by Garage. Requires AWS-only services.';
    await expect
      .element(page.getByTestId('provider-unsupported-notice'))
      .toHaveTextContent(`${lacking} is unavailable for this connection${reason}`);
    await expect.element(page.getByRole('button', { name: 'Sign in to AWS' })).toBeVisible();
    // A blocked tab carries the reason in its accessible name, as in "Costs: Not supported by
    // Garage. …", so it can be learnt without opening the tab.
    const blocked = ['Notifications', 'Replication', 'Inventory', 'Metrics', 'Costs'];
    for (const name of blocked) await expect.element(tab(`${name}: ${reason}`)).toBeVisible();
    expect(sent).toEqual([]);
    await expectAccessible();

    // The arrow keys pass over blocked tabs: from Lifecycle the next one is Index, and from there,
    // at the end, it goes round to Versioning.
    await tab('Lifecycle').click();
    await userEvent.keyboard('{ArrowRight}');
    await expect.element(shown).toHaveAccessibleName('Index');
    await userEvent.keyboard('{ArrowRight}');
    await expect.element(shown).toHaveAccessibleName('Versioning');
  },
);

test('the keyboard goes through the tabs, and on into what they show', async () => {
  await render(inWindow(dialog('Advanced Features', 'tagging')));
  await expect.element(page.getByRole('tabpanel', { name: 'Tags' })).toHaveTextContent('Access Denied');
  tab('Tags').element().focus();
  await userEvent.keyboard('{ArrowRight}');
  await expect.element(tab('Logging')).toHaveFocus();
  await userEvent.keyboard('{End}');
  await expect.element(shown).toHaveAccessibleName('Accounts');
  // Home goes to the first tab, and one step left from there goes round to the last.
  await userEvent.keyboard('{Home}{ArrowLeft}');
  await expect.element(tab('Accounts')).toHaveFocus();
  await userEvent.keyboard('{Tab}');
  // `contains` is also true for the panel itself, so it does not matter whether the focus lands on
  // the panel or on something within it.
  const panel = page.getByRole('tabpanel', { name: 'Accounts' }).element();
  expect(panel.contains(document.activeElement)).toBe(true);
});

test('a click beside it closes the dialog unless something is being filled in', async () => {
  // The point lies 5 pixels from the top left corner of the page, which is outside the dialog.
  const clickBeside = () => userEvent.click(document.documentElement, { position: { x: 5, y: 5 } });
  answerApi({ getBucketTagging: async () => ({ success: true, tags: [] }) });
  await render(inWindow(dialog('Advanced Features', 'tagging')));
  await page.getByRole('button', { name: 'Add Tag' }).click();
  await clickBeside();
  await expect.element(page.getByLabelText('Tag 1 key')).toBeVisible();
  expect(close).not.toHaveBeenCalled();
  await page.getByRole('button', { name: 'Cancel' }).click();
  await clickBeside();
  // Exactly one call proves both halves: the first click, with a tag begun, asked for nothing, and
  // the second, after Cancel, asked to close.
  expect(close).toHaveBeenCalledExactlyOnceWith(false);
});

test('a toast leaves the dialog as it is, and in sight what failed', async () => {
  // The window is low, so that a toast takes room from the panel and could cover the button.
  await page.viewport(900, 600);
  answerApi({
    getBucketNotificationConfiguration: async () => ({
      success: true,
      lambdaConfigurations: [],
      queueConfigurations: [],
      topicConfigurations: [],
      eventBridgeConfiguration: { enabled: true },
    }),
  });
  await render(inWindow(dialog('Bucket Settings', 'notifications')));
  await page.getByRole('button', { name: 'Add Notification' }).click();
  await page.getByLabelText('ARN').fill('arn:aws:sqs:us-east-1:123456789012:films');
  // Looked for within the form, because the button that opened the form has the same name.
  const save = page.getByRole('form').getByRole('button', { name: 'Add Notification' });
  // The place is measured only once nothing moves any more; otherwise the end of an opening
  // movement would look like a shift caused by the toast.
  await untilStill();
  // `toJSON` makes a plain object of the rectangle, whose numbers `toEqual` can compare.
  const place = () => page.getByRole('dialog').element().getBoundingClientRect().toJSON();
  const before = place();
  await save.click();
  await expect.element(page.getByText('Failed', { exact: true })).toBeVisible();
  await expect.element(save).toHaveFocus();
  const topOfToast = () =>
    document.querySelector('[data-slot=toast-viewport] > *')!.getBoundingClientRect().top;
  // Negative means that the button ends above the toast: a bottom of 480 and a top of 500 give
  // -20. It is polled because the scrolling follows only after the panel has become shorter.
  await expect.poll(() => save.element().getBoundingClientRect().bottom - topOfToast()).toBeLessThan(0);
  expect(place()).toEqual(before);
});
