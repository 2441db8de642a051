/*
 * Renders the whole app in a browser against a faked `api` and takes pictures of the upload list
 * in one state after another, each in a light and a dark theme. The app hands its listeners to the
 * fake, which keeps them in `heard`; `send` and `p` then play the main process by calling them.
 * The steps build on each other, since the rows of one picture are still there in the next. There
 * are no expectations on the pictures: the test fails only when a step throws, such as when an
 * element is not found.
 */
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { App } from '../../app/root/App.tsx';
import { moveTo } from '../../app/root/navigation.ts';
import { credentialsStore, regionStore } from '../../connections/index.ts';
import { BillableOperationProvider } from '../../cost/index.ts';
import { listingOf } from '../../objects/browser/fakeBucket.ts';
import { answerApi } from '../../testing/index.ts';
import { ToastProvider } from '../../ui/index.ts';
import { uploadListStore, uploadRows } from './uploadListStore.ts';

const MB = 1024 ** 2;
test('pictures', async () => {
  // Holds one listener for each name, so a later registration replaces an earlier one. `send`
  // throws when nothing has registered under its name yet, which is why the app must be rendered
  // first.
  const heard: Record<string, (value: never) => void> = {};
  const on = (name: string) => (listener: (value: never) => void) => {
    heard[name] = listener;
    return () => {};
  };
  answerApi({
    getAwsSessionStatus: async () => ({ success: true, session: { authMethod: null, profileName: null } }),
    listObjectsForBucket: listingOf(() => Array.from({ length: 60 }, (_, index) => `photo-${index}.jpg`)),
    onUploadProcessingStarted: on('start'),
    onUploadProgress: on('progress'),
    onUploadFileComplete: on('file'),
    onUploadSessionComplete: on('session'),
  } as never);
  const send = (name: string, value: object) => heard[name]!(value as never);
  localStorage.setItem('x', '');
  regionStore.setState({ region: 'eu-west-1' });
  credentialsStore.setState({
    accessKeyId: 'AKIA1',
    profileName: 'work',
    buckets: ['photos', 'backups'],
    region: 'eu-west-1',
  });
  await render(
    <QueryClientProvider client={new QueryClient()}>
      <ToastProvider>
        <BillableOperationProvider currentRegion={() => 'eu-west-1'}>
          <App />
        </BillableOperationProvider>
      </ToastProvider>
    </QueryClientProvider>,
  );
  await new Promise((r) => setTimeout(r, 500));
  credentialsStore.setState({
    accessKeyId: 'AKIA1',
    profileName: 'work',
    buckets: ['photos', 'backups'],
    region: 'eu-west-1',
  });
  moveTo('photos');
  await new Promise((r) => setTimeout(r, 800));
  // Writes two files for each name, such as `up-empty-light.png` and `up-empty-dark.png`. The
  // waits let the page settle, and the dark theme stays on afterwards.
  const shot = async (name: string) => {
    await new Promise((r) => setTimeout(r, 500));
    for (const theme of ['light', 'dark']) {
      document.documentElement.className = theme;
      await new Promise((r) => setTimeout(r, 200));
      await page.screenshot({ path: `__screenshots__/up-${name}-${theme}.png` });
    }
  };
  const target = { bucketName: 'photos', profileName: 'work', region: 'eu-west-1' };
  // Takes megabytes: 100 of 2048 is sent as 104857600 of 2147483648 bytes. `more` is spread last,
  // so it can add a status message or override what stands before it.
  const p = (s3Key: string, done: number, total: number, more: object = {}) =>
    send('progress', {
      s3Key,
      filePath: `/home/ana/${s3Key}`,
      transferredBytes: done * MB,
      totalBytes: total * MB,
      ...target,
      ...more,
    });
  uploadListStore.setState({ isOpen: true });
  await shot('empty');
  // A drag that carries a file, as a drag from outside the browser does. The event has to bubble,
  // because React listens at the root and not on the element itself.
  const over = new DataTransfer();
  over.items.add(new File([], 'x'));
  document
    .querySelector('[aria-label="Bucket objects"]')!
    .dispatchEvent(new DragEvent('dragenter', { bubbles: true, dataTransfer: over }));
  await shot('drop');
  // Ends the drag, so that its marking is not in the pictures that follow.
  document
    .querySelector('[aria-label="Bucket objects"]')!
    .dispatchEvent(new DragEvent('dragleave', { bubbles: true, dataTransfer: over }));
  send('start', { itemCount: 1, message: '' });
  p('Holiday/2026/readme.txt', 0.001, 0.001);
  send('file', {
    s3Key: 'Holiday/2026/readme.txt',
    success: true,
    filePath: 'x',
    checksumVerified: true,
    checksumCRC32: 'AAAA==',
    ...target,
  });
  p('Holiday/2026/big-film.mov', 100, 2048);
  p(
    'Holiday/2026/a-very-long-name-of-a-picture-that-came-out-of-a-camera-with-all-its-settings-in-its-name-000123.jpeg',
    1,
    20,
  );
  p('Holiday/2026/prepared.zip', 12, 400, { isPseudoProgress: true, statusMessage: 'Reading the file…' });
  p('Holiday/2026/waiting.iso', 300, 700, { statusMessage: 'Waiting for the network…' });
  // Pausing is told as the end of a file: `success` is false, and `paused` tells it from a
  // failure. The progress before it gives the row its 300 of 700 MB.
  p('Holiday/2026/paused.iso', 300, 700);
  send('file', {
    s3Key: 'Holiday/2026/paused.iso',
    success: false,
    paused: true,
    error: 'Upload paused by user',
    filePath: '/x',
    ...target,
  });
  // This file and the failed one end without any progress before, so their rows have to come from
  // the outcome alone.
  send('file', { s3Key: 'Holiday/2026/kept.txt', success: true, skipped: true, filePath: '/x', ...target });
  send('file', {
    s3Key: 'Holiday/2026/failed.txt',
    success: false,
    error:
      'Access denied. You do not have permission to write to this bucket: ask its owner for the permission s3:PutObject on the objects below Holiday/.',
    filePath: '/x',
    ...target,
  });
  // Thirty more rows make the list long enough to be scrolled by 200 pixels further down.
  for (let i = 0; i < 30; i++)
    p(`Holiday/2026/queued-${i}.jpg`, 0, 3, { statusMessage: 'Queued for upload...' });
  await new Promise((r) => setTimeout(r, 900));
  // A second report for the same key, 30 MB further after at least 900 ms, updates the row that is
  // there.
  p('Holiday/2026/big-film.mov', 130, 2048);
  await shot('running');
  const list = document.querySelector('[aria-label="Upload Progress"] ul')!.parentElement!;
  list.scrollTop = 200;
  await shot('scrolled');
  await page.viewport(760, 600);
  await shot('narrow');
  await page.viewport(1200, 800);
  (document.querySelector('[aria-label="Minimize upload progress sheet"]') as HTMLElement).click();
  await shot('closed');
  // A start calls `openUploadList` whatever `isDismissed` says, unlike rows that are merely added,
  // so the list can come back after it was minimized.
  send('start', { itemCount: 1, message: '' });
  p('new.txt', 1, 2);
  send('file', { s3Key: 'new.txt', success: true, filePath: 'x', ...target });
  await shot('earlier');
  uploadRows.clearFinished();
});
