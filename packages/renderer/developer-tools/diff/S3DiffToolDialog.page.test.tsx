/*
 * Drives the diff dialog in a browser page against two mocked calls, one that reads an object's
 * text and one that lists a bucket page by page. The first tests load a text on each side, compare
 * them and look at the rows drawn in both panes; the later ones compare listings and look at the
 * three columns. Each test gives the mocks their answers before it renders or loads, as they are
 * emptied before every test.
 */
import type { ListedObject, ListObjectsRequest } from '@corvane/bridge/objects/browsing.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, expectAccessible, inWindow } from '../../testing/index.ts';
import { S3DiffToolDialog } from './S3DiffToolDialog.tsx';

/**
 * Exact, as "Compare" would otherwise also match "Compare Folders, Too".
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const region = (name: string) => page.getByRole('region', { name });
/**
 * Both sides label their fields alike, so a field is looked up within the region of its side.
 */
const field = (side: string, name: string) => region(side).getByLabelText(name);

const read = vi.fn<typeof api.tier4GetObjectTextContent>();
const list = vi.fn<typeof api.listObjectsForBucket>();

const textAnswer = (text: string) => ({
  success: true as const,
  text: new Blob([text]),
  contentType: 'text/plain',
  size: text.length,
  eTag: '"1"',
  lastModified: '',
});

// A reset also drops implementations and one-time answers that were not used up, so none leaks
// into the next test.
beforeEach(() => {
  read.mockReset();
  list.mockReset();
  answerApi({ tier4GetObjectTextContent: read, listObjectsForBucket: list });
});

const show = (props: Partial<Parameters<typeof S3DiffToolDialog>[0]> = {}) =>
  render(inWindow(<S3DiffToolDialog open onOpenChange={() => {}} {...props} />));

/**
 * Filling the key leaves the focus in its field, so Enter there loads this side.
 */
async function load(side: 'Left' | 'Right', key: string) {
  await field(`${side} Object`, 'Bucket name').fill('films');
  await field(`${side} Object`, 'Object key').fill(key);
  await userEvent.keyboard('{Enter}');
}

/**
 * A row reads as line number, sign and text, such as "2- b". A row that just fills the gap beside
 * a line of the other side reads as an empty string.
 */
const linesOf = (pane: string) =>
  [...region(pane).element().querySelectorAll('[data-slot="diff-row"]')].map(
    ({ textContent }) => textContent,
  );

test('shows two texts line by line, and only while both are the ones that are named', async () => {
  // Against a, b, c the right text lacks b and adds d, while a and c stay: one added, one removed,
  // two unchanged. The carriage return after d has to show as a visible sign.
  const texts: Record<string, string> = { a: 'a\nb\nc', b: 'a\nc\nd\r' };
  read.mockImplementation(async ({ key }) =>
    key in texts ? textAnswer(texts[key]!) : { success: false, error: 'Object not found.' },
  );
  await show({ bucketName: 'films', objectKey: 'a' });
  await expect.element(page.getByText('Load two objects to compare their content')).toBeVisible();
  await region('Left Object').getByRole('button', { name: 'Load' }).click();
  await load('Right', 'gone');
  await expect.element(region('Right Object').getByRole('alert')).toHaveTextContent('Object not found.');
  await expect.element(button('Compare')).toBeDisabled();
  await load('Right', 'b');
  await button('Compare').click();

  await expect.element(region('films/a')).toBeVisible();
  expect(linesOf('films/a')).toEqual(['1  a', '2- b', '3  c', '']);
  expect(linesOf('films/b')).toEqual(['1  a', '', '2  c', '3+ d␍']);
  await expect.element(page.getByText('+1-1~2')).toBeVisible();
  await expectAccessible();

  // Naming another object on the left takes away its text and the diff, but the right text stays
  // loaded.
  await field('Left Object', 'Object key').fill('c');
  await expect.element(region('films/b')).not.toBeInTheDocument();
  await expect.element(page.getByText('Left loaded')).not.toBeInTheDocument();
  await expect.element(page.getByText('Right loaded')).toBeVisible();
});

test('a text that comes after another object was named is dropped', async () => {
  // Held open by hand, so that the answer can arrive after the key has been changed.
  const late = Promise.withResolvers<ReturnType<typeof textAnswer>>();
  read.mockReturnValueOnce(late.promise);
  await show();
  await load('Left', 'slow');
  await expect.element(region('Left Object').getByRole('button', { name: 'Load' })).toBeDisabled();
  await field('Left Object', 'Object key').fill('other');
  late.resolve(textAnswer('slow'));
  await late.promise;
  read.mockResolvedValueOnce(textAnswer('right'));
  await load('Right', 'b');
  // Waiting for the right side gives the late left answer time to show up; the next line then
  // looks once, without waiting.
  await expect.element(page.getByText('Right loaded')).toBeVisible();
  expect(page.getByText('Left loaded').query()).toBeNull();
});

test('both panes of a long diff stay at the same place, and draw only what is in sight', async () => {
  // Every thousandth line has 500 more characters, which makes the panes wide enough to be
  // scrolled 300 pixels sideways.
  const lines = Array.from({ length: 100_000 }, (_, i) => `${i} ${'x'.repeat(i % 1000 ? 0 : 500)}`);
  read.mockImplementation(async ({ key }) =>
    textAnswer((key === 'a' ? lines : lines.toSpliced(50_000, 1, 'new')).join('\n')),
  );
  await show();
  await load('Left', 'a');
  await load('Right', 'b');
  await button('Compare').click();
  await expect.element(region('films/b')).toBeVisible();
  const [left, right] = ['films/a', 'films/b'].map(
    (name) => region(name).element().querySelector<HTMLElement>('[tabindex="0"]')!,
  );
  for (const [moved, other, top] of [
    [left!, right!, 1_000_000],
    [right!, left!, 1_000_100],
  ] as const) {
    moved.scrollTo(300, top);
    await expect.poll(() => [other.scrollLeft, other.scrollTop]).toEqual([300, top]);
  }
  await expect.poll(() => linesOf('films/a')).toContain(`50001- ${lines[50_000]}`);
  expect(linesOf('films/b')).toContain('50001+ new');
  expect(linesOf('films/b').length).toBeLessThan(100);
});

test('sorts what lies in two buckets by where it is, over all pages', async () => {
  const object = (key: string, size = 1): ListedObject => ({ key, size, isFolder: key.endsWith('/') });
  // Without the prefix logs/, the names a, b and e are on both sides, c with its line break is on
  // the left and d on the right. The sizes of e, 2048 and 2049, would both round to 2.0 KB.
  const pages: Record<string, ListedObject[][]> = {
    films: [
      [object('logs/deep/'), object('logs/a', 2048)],
      [object('logs/b', 5), object('logs/c\n'), object('logs/e', 2048)],
    ],
    backup: [[object('a', 7), object('b', 5), object('d'), object('e', 2049)]],
  };
  // The token is the index of the page. Without one, films answers page 0 with isTruncated true
  // and the token "1"; page 1 then has isTruncated false, yet still carries the token "2", which
  // must not be followed.
  list.mockImplementation(async ({ bucketName, continuationToken = '0' }: ListObjectsRequest) => {
    const all = pages[bucketName];
    if (!all) return { success: false, error: `The bucket "${bucketName}" does not exist.`, objects: [] };
    const next = Number(continuationToken) + 1;
    const isTruncated = next < all.length;
    return { success: true, objects: all[next - 1]!, isTruncated, nextContinuationToken: `${next}` };
  });
  await show({ initialTab: 'bucket-diff' });
  await field('Left Bucket', 'Bucket name').fill('films');
  await expect.element(button('Compare')).toBeDisabled();
  await field('Left Bucket', 'Prefix filter (optional)').fill('logs/');
  await field('Right Bucket', 'Bucket name').fill('none');
  await button('Compare').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('The bucket "none" does not exist.');

  await field('Right Bucket', 'Bucket name').fill('backup');
  // An edit on either side takes away the error of the comparison before.
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
  await userEvent.keyboard('{Enter}');
  const rowsOf = (name: string) =>
    region(name)
      .getByRole('listitem')
      .elements()
      .map(({ textContent }) => textContent);
  await expect.element(region('Only in Left (1)')).toBeVisible();
  expect(rowsOf('Only in Left (1)')).toEqual(['logs/c␊1 B']);
  expect(rowsOf('In Both (3)')).toEqual(['a2.0 KB → 7 B', 'b5 B', 'e2,048 B → 2,049 B']);
  expect(rowsOf('Only in Right (1)')).toEqual(['d1 B']);
  await expect.element(page.getByText('What is in 1 folder was not compared.')).toBeVisible();
  await expectAccessible();
});

test('buckets that differ only in their folders are not called alike', async () => {
  // Both buckets show the same folder 2026/ at first. With folder contents, each gives one object,
  // and the two names differ.
  list.mockImplementation(async ({ bucketName, withFolderContents }: ListObjectsRequest) => {
    const deep = { key: `2026/${bucketName}.jpg`, size: 1, isFolder: false };
    const objects = [withFolderContents ? deep : { key: '2026/', size: 0, isFolder: true }];
    return { success: true, objects, isTruncated: false };
  });
  await show({ initialTab: 'bucket-diff' });
  await field('Left Bucket', 'Bucket name').fill('films');
  await field('Right Bucket', 'Bucket name').fill('backup');
  await button('Compare').click();
  await expect.element(region('Only in Left')).toHaveTextContent('None outside folders');
  await button('Compare Folders, Too').click();
  await expect.element(region('Only in Left (1)')).toHaveTextContent('2026/films.jpg');
  await expect.element(region('Only in Right (1)')).toHaveTextContent('2026/backup.jpg');
  // The second listing has no folders, so nothing is left to offer.
  await expect.element(button('Compare Folders, Too')).not.toBeInTheDocument();
});
