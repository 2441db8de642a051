/*
 * Plays the main process for the two notice hooks, which run here inside a bare toast provider. On
 * mounting, the hooks register their listeners through the faked API, and the tests keep those
 * listeners to send events by hand. What comes of an event is read either from the toasts on
 * screen or from a window event that a spy receives. The hooks must therefore be mounted with
 * `show` before anything is sent.
 */
import type { InvalidCredentials } from '@corvane/bridge/connections/requests.ts';
import type { DriveCache, DriveEvent, DriveStatus } from '@corvane/bridge/mounted-drive/drives.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { type SavedAccount, savedAccountsStore } from '../../connections/index.ts';
import { answerApi } from '../../testing/index.ts';
import { ToastProvider } from '../../ui/index.ts';
import { subscribeWindowEvent } from '../../window/index.ts';
import { useDriveNotices } from './useDriveNotices.ts';
import { useSessionNotices } from './useSessionNotices.ts';

function Notices() {
  useSessionNotices();
  useDriveNotices();
  return null;
}

const show = () =>
  render(
    <ToastProvider>
      <Notices />
    </ToastProvider>,
  );

/** What is said, the oldest first. */
const said = () =>
  [...document.querySelectorAll('[data-slot=toast-viewport] > *')].map(
    (toast) => toast.querySelector('.select-text')!.textContent,
  );

/**
 * Holds the listener registered last. A hook that registers anew replaces it, which is how `renew`
 * can tell that the window has taken up the other session.
 */
let sendCredentials: (event: InvalidCredentials) => void;
let sendDrive: (event: DriveEvent) => void;
beforeEach(() => {
  answerApi({
    onInvalidCredentials(listener) {
      sendCredentials = listener;
      return () => {};
    },
    onVirtualDriveEvent(listener) {
      sendDrive = listener;
      return () => {};
    },
  });
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  // The store outlives a test, so an account left by one would still be the active one in the
  // next.
  savedAccountsStore.setState({ accounts: [], activeAccountId: null });
  return () => vi.restoreAllMocks();
});

const sso: SavedAccount = {
  id: 'role',
  label: 'Role',
  authMethod: 'sso',
  region: 'eu-west-1',
  createdAt: '',
  expiresAt: 1,
};
/** Begins another session of the role, and waits until the window has seen it. */
async function renew() {
  const before = sendCredentials;
  savedAccountsStore.getState().updateAccount(sso.id, { expiresAt: 2 });
  await expect.poll(() => sendCredentials).not.toBe(before);
}
const expiring = { authMode: 'sso', reason: 'The portal is closed', expiring: true } as const;
const rejected = { authMode: 'accessKey', reason: '' } as const;

test('each session is warned of once before it expires', async () => {
  savedAccountsStore.setState({ accounts: [sso], activeAccountId: sso.id });
  await show();
  sendCredentials(expiring);
  sendCredentials({ ...expiring, reason: 'Again' });
  // Title and message run together because `textContent` puts nothing between them. The reason is
  // given a full stop here, whereas "Why?" below keeps its own mark.
  const notice = 'Session expires soonThe portal is closed. Sign in again before it expires to keep working.';
  await expect.poll(said).toEqual([notice]);
  await renew();
  sendCredentials({ ...expiring, reason: 'Why?' });
  await expect.poll(said).toEqual([notice, expect.stringContaining('Why? Sign in again')]);
});

test('rejected keys lead to Auth Doctor', async () => {
  const asked = vi.fn();
  const end = subscribeWindowEvent('mirelo:open-auth-doctor', asked);
  await show();
  sendCredentials(rejected);
  await expect.element(page.getByRole('alert')).toHaveTextContent('Invalid Access Keys');
  await page.getByRole('button', { name: 'Run Auth Doctor' }).click();
  end();
  expect(asked.mock.lastCall).toEqual([
    { errorMessage: 'AWS reported that the active credentials are invalid or expired.' },
  ]);
});

test('a rejected role is to be signed in again, which is asked once for all requests of two seconds', async () => {
  savedAccountsStore.setState({ accounts: [sso], activeAccountId: sso.id });
  const asked = vi.fn();
  const end = subscribeWindowEvent('aws-profile-authenticate', asked);
  // The clock stands still at 10,000 ms. At 11,900 just 1,900 ms have passed, so that request asks
  // nothing; at 12,100 it is 2,100 ms, and the sign-in is asked for a second time.
  const clock = vi.spyOn(performance, 'now').mockReturnValue(10_000);
  await show();
  sendCredentials(rejected);
  await expect.poll(() => asked.mock.calls).toEqual([[{ method: 'sso', account: sso }]]);
  // Another session does not begin the two seconds anew.
  await renew();
  clock.mockReturnValue(11_900);
  sendCredentials(rejected);
  clock.mockReturnValue(12_100);
  sendCredentials(rejected);
  await expect.poll(() => asked.mock.calls.length).toBe(2);
  end();
  expect(said()).toEqual([]);
});

const event = (type: DriveEvent['type'], at: string): DriveEvent => ({
  type,
  at,
  message: `${type} at ${at}`,
  bucket: 'photos',
  prefix: '',
  pendingUploads: 0,
});
const drives = (
  events: DriveEvent[],
  ...caches: Pick<DriveCache, 'bucket' | 'active' | 'pendingUploads'>[]
) => ({ events, caches }) as DriveStatus;

test('what drives did meanwhile is said once, the oldest first', async () => {
  // Holding back the status lets live events arrive first, so that the list which comes later
  // overlaps with what was said already.
  const { promise, resolve } = Promise.withResolvers<DriveStatus>();
  answerApi({ virtualDriveStatus: () => promise });
  await show();
  const [late, early] = [event('stopped-unexpectedly', '2'), event('recovered-after-restart', '1')];
  sendDrive(late);
  sendDrive(event('uploads-finished', '3'));
  const waiting = { bucket: 'photos', active: false, pendingUploads: 1 };
  // The list repeats `late`, which must not be said twice, and adds `early`, which follows the
  // live events on screen although it is older. The upload finished at 0 and the file that waits
  // are not among the expected toasts.
  resolve(drives([event('uploads-finished', '0'), late, early], waiting));
  await expect
    .poll(said)
    .toEqual([
      'Virtual drivestopped-unexpectedly at 2',
      'Virtual drive uploads finisheduploads-finished at 3',
      'Virtual driverecovered-after-restart at 1',
    ]);
});

test.each([
  [[1], /^Files waiting to upload1 file saved to a virtual drive \(b0\) has not reached S3 yet\./],
  [[2, 0, 3], /5 files saved to a virtual drive \(b0, b2\) have not/],
])('of files that wait in closed drives the user is told: %j', async (pending, text) => {
  // For [2, 0, 3] the sum is 5, and b1 is not named because nothing waits there. The 9 files of
  // the open drive below must not be added in either case.
  const caches = pending.map((pendingUploads, i) => ({ bucket: `b${i}`, active: false, pendingUploads }));
  const open = { bucket: 'open', active: true, pendingUploads: 9 };
  answerApi({ virtualDriveStatus: async () => drives([], ...caches, open) });
  await show();
  await expect.poll(said).toEqual([expect.stringMatching(text)]);
});
