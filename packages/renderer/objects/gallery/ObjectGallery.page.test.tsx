/*
 * Runs the object list in a browser against a faked API and checks the gallery as a user meets it:
 * which thumbnails are read, what the cards say, and how budget, keys, mouse and view setting
 * behave. A test fills `objects`, and `answers` where needed, before it calls showBrowser; the
 * handlers that beforeEach installs answer from these and note the keys in `read`. Browser hands
 * its path and a way to request tools back to the tests through module variables. `objects` is not
 * reset between tests, so each has to set its own.
 */
import type { ListedObject, ObjectPreview } from '@corvane/bridge/objects/browsing.ts';
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { StrictMode, useState } from 'react';
import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { credentialsStore, regionStore, signInOrStay } from '../../connections/index.ts';
import { BillableOperationProvider } from '../../cost/index.ts';
import { answerApi, expectAccessible } from '../../testing/index.ts';
import { tools } from '../../tools.ts';
import { ToastProvider } from '../../ui/index.ts';
import { browsePreferencesStore, inspectorStore, ToolsContext } from '../../window/index.ts';
import { BucketObjectsList } from '../index.ts';

const MiB = 1024 ** 2;
/**
 * A real picture, encoded once for all tests, so that the thumbnails made from it can be decoded.
 */
const picture = await new Promise<Blob>((resolve) => {
  const canvas = Object.assign(document.createElement('canvas'), { width: 40, height: 30 });
  canvas.toBlob((blob) => resolve(blob!));
});

let objects: ListedObject[];
/** The keys whose thumbnails were asked for. */
let read: string[];
/**
 * Replies by key that differ from the usual success. They are looked up at each read, so a test
 * can replace them midway to let a retry succeed.
 */
let answers: Record<string, ObjectPreview>;

/** The cache of thumbnails is for the life of the page: each test has a bucket of its own. */
let bucket = 0;
let path: string;
let requestTool: (tool: string) => void;

function Browser() {
  const [currentPath, setPath] = useState('');
  const [requestedTool, setTool] = useState<{ tool: string; nonce: number }>();
  // Written at each rendering, so that the tests read the current path and can set a tool from
  // outside React. The random nonce makes a second request for the same tool differ from the
  // first.
  path = currentPath;
  requestTool = (tool) => setTool({ tool, nonce: Math.random() });
  return (
    <div style={{ width: 800, height: 780 }}>
      <BucketObjectsList
        selectedBucket={`bucket-${bucket}`}
        currentPath={currentPath}
        requestedTool={requestedTool}
        onToolOpened={() => {}}
        onCurrentPathChange={setPath}
      />
    </div>
  );
}

/**
 * A new QueryClient for each call keeps the listings of one test from answering the next.
 */
const showBrowser = () =>
  render(
    <StrictMode>
      <QueryClientProvider client={new QueryClient()}>
        <ToastProvider>
          <BillableOperationProvider currentRegion={() => 'eu-west-1'}>
            <ToolsContext value={tools}>
              <Browser />
            </ToolsContext>
          </BillableOperationProvider>
        </ToastProvider>
      </QueryClientProvider>
    </StrictMode>,
  );

const file = (key: string, more: Partial<ListedObject> = {}): ListedObject => ({
  key,
  isFolder: key.endsWith('/'),
  size: 1000,
  lastModified: new Date(2026, 6, 1),
  storageClass: 'STANDARD',
  ...more,
});
/**
 * The names start at 1000.jpg and have four digits, so that their order as text is that of their
 * index: photo 10 is 1010.jpg.
 */
const photos = (count: number, size = 1000) =>
  Array.from({ length: count }, (_, index) => file(`${1000 + index}.jpg`, { size }));
/**
 * A card is named like 'Open object small.jpg', with a word for its kind in the middle. The name
 * is escaped because its dot would match any character.
 */
const card = (name: string) =>
  page.getByRole('group', { name: new RegExp(`^Open \\w+ ${RegExp.escape(name)}$`) });
/**
 * Counts the cards in the document, which are fewer than the objects when the list is long.
 */
const cards = () => document.querySelectorAll('td [data-row-index]').length;
const pictures = () => document.querySelectorAll('td img').length;
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
const list = () => document.querySelector('[data-slot=object-list]')!;

beforeEach(() => {
  bucket++;
  read = [];
  answers = {};
  answerApi({
    // Lists one level, as S3 does with a delimiter. The parent of a key ends at its last slash,
    // not counting the one that closes a folder's own key: '2025/a.jpg' belongs to '2025/', while
    // '2025/' itself belongs to '' and is listed at the top.
    listObjectsForBucket: async ({ prefix = '' }) => ({
      success: true,
      objects: objects.filter(({ key }) => key.slice(0, key.lastIndexOf('/', key.length - 2) + 1) === prefix),
      isTruncated: false,
    }),
    previewObject: async ({ key }) => {
      // Noted before the reply is chosen, so that failed reads count as well.
      read.push(key);
      return answers[key] ?? { success: true, metadata: { size: 1000 }, previewBlob: picture };
    },
  });
  credentialsStore.setState({ ...credentialsStore.getInitialState(), accessKeyId: 'AKIA1', buckets: ['b'] });
  regionStore.setState({ region: 'eu-west-1' });
  browsePreferencesStore.setState({
    listMode: 'continuous',
    viewModeByBucket: { [`bucket-${bucket}`]: 'gallery' },
  });
  inspectorStore.setState({ open: false, selectedObjectKey: undefined });
});

test('thumbnails load for what is in sight, and are there when it is seen again', async () => {
  objects = photos(400);
  const screen = await showBrowser();
  await expect.poll(pictures).toBeGreaterThan(7);
  expect(cards()).toBeLessThan(40);
  expect(read.length).toBeLessThan(20);
  list().scrollTop = list().scrollHeight;
  await expect.element(card('1399.jpg')).toBeVisible();
  await expect.poll(() => read).toContain('1399.jpg');
  expect(read.length).toBeLessThan(40);

  // Taken at the bottom of the list, so that a thumbnail read again on the way back up would raise
  // it.
  const before = read.length;
  list().scrollTop = 0;
  await expect.poll(pictures).toBeGreaterThan(7);
  expect(read).toHaveLength(before);
  await screen.unmount();
});

test('each card tells how to get its thumbnail, or why there is none', async () => {
  objects = [
    file('2025/'),
    file('archived.jpg', { storageClass: 'GLACIER' }),
    file('broken.jpg'),
    file('denied.jpg'),
    file('large.jpg', { size: 6 * MiB }),
    file('notes.txt'),
    file('rare.jpg', { storageClass: 'STANDARD_IA' }),
  ];
  answers = {
    'broken.jpg': {
      success: true,
      metadata: { size: 4 },
      previewBlob: new Blob(['text'], { type: 'image/jpeg' }),
    },
    'denied.jpg': { success: false, error: 'Access denied.', code: 'AccessDenied' },
  };
  await showBrowser();
  await expect.element(card('broken.jpg')).toHaveTextContent("Couldn't decode this image");
  await expect.element(card('denied.jpg')).toHaveTextContent('Thumbnail failed');
  await expect.element(card('large.jpg')).toHaveTextContent('Click to load');
  // These were read without a click. The 6 MiB picture and the one in STANDARD_IA wait for the
  // user, while the archived one and the text file have not been read. The Set ignores repeated
  // reads of a key.
  expect([...new Set(read)].sort()).toEqual(['broken.jpg', 'denied.jpg']);
  await expectAccessible();

  // From here on denied.jpg gets the usual picture, so that its retry succeeds.
  answers = {};
  (button('Retry thumbnail for denied.jpg').element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(card('denied.jpg')).toHaveFocus();
  await button('Click to load (retrieval fee)').click();
  // One is denied.jpg after its retry, the other rare.jpg, whose retrieval fee was accepted by the
  // click.
  await expect.poll(pictures).toBe(2);
  await expect.element(page.getByText(/^\d GETs · <0\.1 MB · est <\$0\.0001$/)).toBeVisible();
});

test('beyond the budget, thumbnails wait for the user', async () => {
  objects = photos(12, 5 * MiB);
  // Holds each read open until the test calls its entry, which makes the number of parallel loads
  // visible.
  const waiting = new Map<string, () => void>();
  answerApi({
    previewObject: ({ key }) =>
      new Promise((resolve) => {
        waiting.set(key, () => resolve({ success: true, metadata: { size: 5 * MiB }, previewBlob: picture }));
      }),
  });
  await showBrowser();
  await expect.poll(() => waiting.size).toBe(6);
  // Six loads run at once, and each answer makes room for one more: answering 1000.jpg to 1003.jpg
  // takes the count from 6 to 10. Ten files of 5 MiB use up the budget of 50 MB, so the last two
  // of the twelve must wait.
  for (let count = 6; count < 10; count++) {
    waiting.get(`${1000 + count - 6}.jpg`)!();
    await expect.poll(() => waiting.size).toBe(count + 1);
  }
  // The first four are answered a second time here, which does nothing, as a promise settles only
  // once.
  for (const answer of waiting.values()) answer();
  await expect.poll(pictures).toBe(10);
  await expect.element(page.getByText('20 GETs · 50.0 MB · est $0.0045')).toBeVisible();
  expect(card('1010.jpg').element()).toHaveTextContent('Click to load');
  await expectAccessible();
  await button('Load more thumbnails').click();
  await expect.poll(() => waiting.size).toBe(12);
  expect(document.activeElement).toHaveTextContent('GETs');
});

test('a server other than AWS has its own prices', async () => {
  objects = photos(1);
  credentialsStore.setState({ endpointUrl: 'https://nas.local:9000' });
  await showBrowser();
  // The exact match makes sure that no estimate follows the size.
  await expect.element(page.getByText('2 GETs · <0.1 MB', { exact: true })).toBeVisible();
});

test('while a sign-in to another account runs, no thumbnail is read with its keys', async () => {
  objects = photos(3);
  const signedIn = Promise.withResolvers<{ success: boolean }>();
  void signInOrStay(() => signedIn.promise);
  await showBrowser();
  // Two requests for each of the three pictures are already counted although `read` is still
  // empty: the loads have begun, but are held before they reach the API.
  await expect.element(page.getByText(/^6 GETs/)).toBeVisible();
  expect(read).toEqual([]);
  signedIn.resolve({ success: true });
  await expect.poll(pictures).toBe(3);
});

test('the keys walk the grid, open and check, and never lose their place', async () => {
  objects = [file('2025/'), file('2025/a.jpg'), ...photos(11)];
  await showBrowser();
  await expect.element(card('1010.jpg')).toBeInTheDocument();
  const press = (keys: string) => userEvent.keyboard(keys);
  (card('2025/').element() as HTMLElement).focus();
  // The grid has four columns at this width. From the folder at index 0, right leads to 1 and down
  // to 5, which is 1004.jpg because the folder takes the first place.
  await press('{ArrowRight}{ArrowDown}');
  await expect.element(card('1004.jpg')).toHaveFocus();
  // Shift extends the selection from index 5 to 6 and then down to 10, which is 1009.jpg: six
  // cards in all.
  await press('{Shift>}{ArrowRight}{ArrowDown}{/Shift}');
  await expect.element(card('1009.jpg')).toHaveFocus();
  await expect.element(page.getByText('6 items selected')).toBeVisible();
  // End and Home lead back to the folder, which Enter opens; the focus must then be on the first
  // card in it.
  await press('{End}{Home}{Enter}');
  await expect.poll(() => path).toBe('2025/');
  await expect.element(card('a.jpg')).toHaveFocus();
});

test('the mouse opens, checks and sorts', async () => {
  objects = [file('small.jpg', { size: 1 }), file('large.jpg', { size: 9000 })];
  await showBrowser();
  // Reads the labels in document order, which is the order of the cards.
  const names = () => [...document.querySelectorAll('td [data-row-index]')].map(({ ariaLabel }) => ariaLabel);
  await expect.poll(names).toEqual(['Open object small.jpg', 'Open object large.jpg']);
  await button('Size').click();
  expect(names()).toEqual(['Open object large.jpg', 'Open object small.jpg']);
  await expect.element(button('Size')).toHaveAttribute('aria-pressed', 'true');

  await card('small.jpg').hover();
  await page.getByRole('checkbox', { name: 'Select small.jpg' }).click();
  expect(page.getByRole('gridcell', { selected: true }).elements()).toHaveLength(1);
  // Clicks the text and not the box, so that the label around both is tested too.
  await page.getByText('Select all', { exact: true }).click();
  await expect.element(page.getByText('2 items selected')).toBeVisible();

  await card('large.jpg').click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Rename' }).click();
  await expect.element(page.getByRole('dialog', { name: 'Rename Object' })).toBeVisible();
});

test('each bucket keeps its view, which the tools change as well', async () => {
  objects = photos(3);
  await showBrowser();
  await expect.poll(cards).toBe(3);
  await button('List').click();
  await expect.poll(cards).toBe(0);
  requestTool('view-mode-gallery');
  await expect.element(page.getByText('Gallery view', { exact: true })).toBeVisible();
  await expect.poll(cards).toBe(3);
  requestTool('view-mode-list');
  await expect.poll(cards).toBe(0);
  // The list view is kept as the absence of an entry, so going back to it empties the record.
  expect(browsePreferencesStore.getState().viewModeByBucket).toEqual({});
});
