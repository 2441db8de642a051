/*
 * Checks in three window sizes that toasts take nothing away from the app beneath them. The test
 * brings about one situation after another, notes which buttons can be clicked, how high the
 * workspace is and where a dialog stands, then pushes three toasts and compares. The toasts are
 * closed before the next situation, so that its first measurement is made without them.
 */
import type { UploadProgress } from '@corvane/bridge/transfers/uploads.ts';
import { beforeEach, expect, test } from 'vitest';
import { type Locator, page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { credentialsStore } from '../../connections/index.ts';
import { answerApi, inWindow, untilStill } from '../../testing/index.ts';
import { type ToastRequest, useToast } from '../../ui/index.ts';
import { interfaceModeStore, sendWindowEvent } from '../../window/index.ts';
import { App } from './App.tsx';
import { navigateWorkspace, selectBucket } from './navigation.ts';

/**
 * Set when `Pusher` renders, so it can be called only after that.
 */
let push: (toast: ToastRequest) => void;
const uploadListeners = new Set<(progress: UploadProgress) => void>();

function Pusher() {
  ({ push } = useToast());
  return null;
}

/** No toast leaves by itself while a busy machine takes its time. */
const duration = 600_000;
/**
 * Three shapes of toast: a short one, one with a button of its own, and one whose path runs to 620
 * characters (20 times 31) without a space to break at.
 */
const toasts: ToastRequest[] = [
  { title: 'Copied', duration },
  {
    title: 'CloudFront delivery is hidden in Essentials',
    message: 'It stays reachable from Home search and the command palette.',
    action: { label: 'Always show Websites & CDN', onClick: () => {} },
    duration,
  },
  {
    variant: 'error',
    title: 'Delete Failed',
    message: `${'2026/a-folder-with-a-long-name/'.repeat(20)}: Access Denied`,
    duration,
  },
];

const roomForToasts = () => document.documentElement.style.getPropertyValue('--spacing-toasts');
const dialogPlace = () => document.querySelector('[role=dialog]')?.getBoundingClientRect().toJSON();
const workspaceHeight = () => document.querySelector('[data-slot=workspace]')!.clientHeight;

/**
 * The buttons that a click in their middle reaches, once they are scrolled into sight. Those of the rows come and go as
 * the list is scrolled.
 */
const reachable = () =>
  [...document.querySelectorAll<HTMLElement>('button:enabled')]
    .filter((button) => !button.closest('[data-row-index], [data-slot=toast-viewport]'))
    .filter((button) => {
      // Scrolling comes first because `elementFromPoint` finds nothing outside the window. A hit
      // on an icon or label inside the button counts too, as `contains` accepts descendants.
      button.scrollIntoView({ block: 'nearest' });
      const { left, top, width, height } = button.getBoundingClientRect();
      return button.contains(document.elementFromPoint(left + width / 2, top + height / 2));
    })
    .map((button) => button.ariaLabel ?? button.textContent);

function beginUpload() {
  // With 1 byte of 1000 sent the upload is still under way, so its progress remains on screen
  // during the measurements.
  const progress: UploadProgress = {
    s3Key: 'new.jpg',
    filePath: '/home/ana/new.jpg',
    transferredBytes: 1,
    totalBytes: 1000,
    bucketName: 'photos',
    profileName: 'work',
    region: 'eu-west-1',
    owner: { identity: 'ana', endpoint: 'aws', profileName: 'work' },
  };
  for (const tell of uploadListeners) tell(progress);
}

const button = (name: string) => page.getByRole('button', { name, exact: true });

beforeEach(() => {
  answerApi({
    getAwsSessionStatus: async () => ({ success: true, session: null }),
    listObjectsForBucket: async () => ({
      success: true,
      isTruncated: false,
      objects: Array.from({ length: 60 }, (_, index) => ({ key: `${index}.txt`, isFolder: false, size: 1 })),
    }),
    onUploadProgress(listener) {
      uploadListeners.add(listener);
      return () => uploadListeners.delete(listener);
    },
  });
  credentialsStore.setState({ accessKeyId: 'AKIA1', region: 'eu-west-1', buckets: ['photos'] });
  interfaceModeStore.getState().showEverything();
});

test.each([
  [900, 600],
  [1280, 800],
  [1920, 1080],
])('in a window of %i × %i, toasts cover no button', async (width, height) => {
  await page.viewport(width, height);
  await render(
    inWindow(
      <>
        <Pusher />
        <App />
      </>,
    ),
  );
  await navigateWorkspace('browse');
  await selectBucket('photos');
  await page.getByRole('checkbox', { name: 'Select 1.txt' }).click();
  // The order matters, as the rounds share one window. Dialogs are closed at the end of a round,
  // but the loop undoes neither the selection nor the upload. Home comes last because "New folder"
  // and the selection need the open bucket.
  const situations: [shown: Locator, begin: () => unknown][] = [
    [page.getByText('1 item selected'), () => {}],
    [page.getByRole('dialog', { name: 'New Folder' }), () => button('New folder').click()],
    [
      page.getByLabelText('S3-compatible endpoint URL'),
      () => sendWindowEvent('mirelo:open-compatible-connection'),
    ],
    [page.getByRole('dialog', { name: 'Transfers' }), () => sendWindowEvent('mirelo:open-transfers')],
    [page.getByRole('region', { name: 'Upload Progress' }), beginUpload],
    [page.getByText('All capabilities'), () => navigateWorkspace('home')],
  ];
  for (const [shown, begin] of situations) {
    await begin();
    await expect.element(shown).toBeVisible();
    await untilStill();
    // Taken once movement has stopped; a button measured halfway through an animation could be
    // missing here and present later.
    const before = reachable();
    const height = workspaceHeight();
    const dialog = dialogPlace();
    toasts.forEach(push);
    await expect.element(page.getByText('Delete Failed')).toBeVisible();
    // The window gives way with its next frame only.
    await expect.poll(roomForToasts).not.toBe('0px');
    await expect.poll(reachable).toEqual(before);
    // No click on a file or an upload hits its neighbour because a toast has come.
    expect(workspaceHeight()).toBe(height);
    // Where there is room beside a dialog, it need not move.
    if (dialog && dialog.left > 320) expect(dialogPlace()).toEqual(dialog);
    // `querySelectorAll` answers a fixed list, so toasts that leave after a click do not upset the
    // loop.
    for (const close of document.querySelectorAll<HTMLElement>('[data-slot=toast-viewport] > * > button'))
      close.click();
    await expect.element(page.getByText('Delete Failed')).not.toBeInTheDocument();
    // Escape is pressed just when a dialog is open, so that it does not act on the page itself,
    // such as on the selection.
    if (document.querySelector('[role=dialog]')) await userEvent.keyboard('{Escape}');
    await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  }
});
