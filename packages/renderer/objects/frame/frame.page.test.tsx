/*
 * Tests the parts around the object list in a browser, by their roles, texts and measured widths.
 * The error state runs through a table of failure codes, to see which window event each way on
 * sends. The read-only notice goes through a failed and a successful unlock until it returns by
 * itself. Split, bars, empty state and skeleton are rendered together, and the selection button is
 * measured narrow and wide. The credentials store is shared by the tests, hence the reset before
 * each one.
 */
import type { ProfileGuard } from '@corvane/bridge/workbench/profileGuard.ts';
import { Archive } from 'lucide-react';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { credentialsStore } from '../../connections/index.ts';
import { answerApi, expectAccessible, inWindow } from '../../testing/index.ts';
import { Button } from '../../ui/index.ts';
import { subscribeWindowEvent, type WindowEvents } from '../../window/index.ts';
import { ObjectPagination, ObjectSelectionBar } from './BrowserBars.tsx';
import { BrowserErrorState } from './BrowserErrorState.tsx';
import { BrowserLoadingState } from './BrowserLoadingState.tsx';
import { BrowserListPane, InspectorSeparator, S3BrowserSplitFrame } from './BrowserSplit.tsx';
import { BrowserToolbar } from './BrowserToolbar.tsx';
import { EmptyState } from './EmptyState.tsx';
import { ReadOnlyNotice } from './ReadOnlyNotice.tsx';
import { SelectionAction } from './SelectionAction.tsx';

const button = (name: string) => page.getByRole('button', { name });

beforeEach(() => credentialsStore.setState(credentialsStore.getInitialState()));

/** Notes the window events that lead on from a failure. */
function watchEvents() {
  // `satisfies` checks the names against the known events, yet keeps their literal types for the
  // subscription below.
  const names = [
    'aws-profile-authenticate',
    'mirelo:open-compatible-connection',
    'mirelo:open-network-settings',
    'mirelo:sidebar-action',
  ] satisfies (keyof WindowEvents)[];
  // Takes one pair of name and detail per event, in order of arrival, so that a single comparison
  // covers which events came, how many and with what.
  const seen: unknown[][] = [];
  const ends = names.map((name) => subscribeWindowEvent(name, (detail) => seen.push([name, detail])));
  return {
    seen,
    // Runs when the `using` variable goes out of scope, also after a failed assertion, so that no
    // subscription outlives its test.
    [Symbol.dispose]() {
      for (const end of ends) end();
    },
  };
}

const server = 'https://nas.local:9000';

// Each row holds a failure code, the endpoint, the button that leads on and the event it must
// send. An empty endpoint is stored as undefined. `toEqual` passes over undefined keys, so `{}` in
// the `CERT_HAS_EXPIRED` row also matches a detail whose `endpoint` is undefined.
test.each([
  ['AccessDenied', '', 'Use another account', ['aws-profile-authenticate', { method: 'accessKey' }]],
  ['ExpiredToken', '', 'Sign in again', ['aws-profile-authenticate', { method: 'accessKey' }]],
  ['InvalidAccessKeyId', server, 'Open the connection', ['mirelo:open-compatible-connection', undefined]],
  ['PermanentRedirect', '', 'Sign in again', ['aws-profile-authenticate', { method: 'accessKey' }]],
  ['ECONNREFUSED', server, 'TLS and proxy settings', ['mirelo:open-network-settings', { endpoint: server }]],
  ['CERT_HAS_EXPIRED', '', 'TLS and proxy settings', ['mirelo:open-network-settings', {}]],
  ['NoSuchBucket', '', 'Refresh the bucket list', ['mirelo:sidebar-action', { action: 'refresh-buckets' }]],
])('%s at "%s" has a way on: %s', async (code, endpointUrl, label, event) => {
  using events = watchEvents();
  credentialsStore.setState({ region: 'eu-west-1', endpointUrl: endpointUrl || undefined });
  const error = Object.assign(new Error('The words of the service.'), { code });
  const onRetry = vi.fn();
  const onNavigateUp = vi.fn();
  await render(<BrowserErrorState path="a/b/" error={error} onRetry={onRetry} onNavigateUp={onNavigateUp} />);
  const alert = page.getByRole('alert');
  await expect.element(alert).toHaveTextContent('Couldn’t load objects from a/b/');
  await expect.element(alert).toHaveTextContent(`The words of the service. (${code})`);
  await button(label).click();
  // Compared before the other two buttons are clicked, so the one event can only come from this
  // one.
  expect(events.seen).toEqual([event]);
  await button('Try again').click();
  // The folder above `a/b/` is `a/`. Split at the slash that gives `a` and an empty string, and
  // the last but one is the name on the button.
  await button('Up to a').click();
  expect([onRetry.mock.calls.length, onNavigateUp.mock.calls.length]).toEqual([1, 1]);
});

test('a read-only profile says so, and lets changes through for a while', async () => {
  // Fakes only the clock and the intervals. `setTimeout` stays real, so code that waits by it goes
  // on without the test's help.
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  const minutes = 15;
  // Plays the stored guard: the read below returns it and a successful unlock replaces it, so the
  // notice sees the change at its next read.
  let guard: ProfileGuard = { readOnly: true };
  const unlocked: unknown[] = [];
  answerApi({
    zavuGuardGet: async () => ({ success: true, profile: 'shop', guard }),
    async zavuGuardUnlock(request) {
      unlocked.push(request);
      // The first try fails and leaves `guard` as it was, so the notice has to stay for a second
      // one.
      if (unlocked.length === 1) return { success: false, error: 'The disk is full.' };
      // `readOnly` stays true, and only an end is added: now plus 15 × 60,000, so 900,000 ms. That
      // is why the notice can return with no further request to lock.
      guard = { readOnly: true, unlockedUntil: Date.now() + minutes * 60_000 };
      return { success: true, guard };
    },
  });
  await render(inWindow(<ReadOnlyNotice />));
  const notice = page.getByRole('region', { name: 'Read-only profile' });
  await expect.element(notice).toBeVisible();
  await expectAccessible();
  await button('Allow changes for 15 minutes').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('The disk is full.');
  await button('Allow changes for 15 minutes').click();
  await expect.element(notice).not.toBeInTheDocument();
  // The failed try counts too: both sent the same profile and minutes.
  expect(unlocked).toEqual(Array(2).fill({ profile: 'shop', minutes }));
  // By itself, when the time is over.
  vi.advanceTimersByTime(minutes * 60_000);
  await expect.element(notice).toBeVisible();
});

test('the split tells its share, and the frame is for anyone to use', async () => {
  const onListRatio = vi.fn();
  const unused = () => {};
  await render(
    <S3BrowserSplitFrame inspectorOpen style={{ width: 1000, height: 600 }}>
      <BrowserListPane inspectorOpen listRatio={0.45}>
        <BrowserToolbar leading="photos" actions={<Button>Upload</Button>} />
        <EmptyState icon="" title="This folder is empty" description="No files or folders found in 'a/'.">
          <Button>Create Folder</Button>
        </EmptyState>
        <ObjectSelectionBar count={3} detail="of 250 loaded" actions={<Button>Clear</Button>} />
        <ObjectPagination
          summary="Showing 7 objects"
          onPrevious={unused}
          onNext={unused}
          previousDisabled
          nextDisabled
        />
      </BrowserListPane>
      <InspectorSeparator listRatio={0.45} onListRatio={onListRatio}>
        <BrowserLoadingState bucketName="photos" />
      </InspectorSeparator>
    </S3BrowserSplitFrame>,
  );
  const separator = page.getByRole('separator', { name: 'Resize object list and inspector' });
  await expect.element(separator).toHaveAttribute('aria-valuetext', '45% object list, 55% inspector');
  // 45% of the frame's 1000 pixels.
  expect(page.getByRole('region', { name: 'Bucket objects', exact: true }).element().clientWidth).toBe(450);
  (separator.element() as HTMLElement).focus();
  await userEvent.keyboard('{ArrowLeft}');
  // One key press moves the share by 0.05, from 0.45 to 0.4. The test never passes the new ratio
  // back, so the split itself stays where it was.
  expect(onListRatio).toHaveBeenCalledExactlyOnceWith(0.4);
  await expect
    .element(page.getByRole('region', { name: 'Selected object actions' }))
    .toHaveTextContent('3 items selected of 250 loaded');
  await expect.element(button('Next')).toBeDisabled();
  // Belongs to the skeleton, which appears only after its 150 ms; `expect.element` tries again
  // until then.
  await expect.element(page.getByRole('columnheader', { name: 'Name' })).toBeVisible();
  await expectAccessible();
});

test('an action of the selection shows its label, or has it as its tooltip where the list is narrow', async () => {
  const action = (width: number) => (
    <div className="@container" style={{ width }}>
      <SelectionAction label="Restore (4)" icon={Archive} part="4" />
    </div>
  );
  // Exact, so the name must be the label alone: the short `part` beside it is hidden from
  // assistive technology.
  const restore = page.getByRole('button', { name: 'Restore (4)', exact: true });
  const { rerender } = await render(action(400));
  // At 400 pixels the label is cut to a size that counts as unseen, so hovering opens the tooltip.
  await restore.hover();
  await expect.element(page.getByRole('tooltip')).toHaveTextContent('Restore (4)');
  const narrow = restore.element().clientWidth;
  await rerender(action(900));
  // At 900 pixels the label is drawn in full, which must take more room than the icon with "4".
  expect(restore.element().clientWidth).toBeGreaterThan(narrow);
});
