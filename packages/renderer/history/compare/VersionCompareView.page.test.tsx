/*
 * Drives the compare view in a browser against two mocked calls, one that reads a version's text
 * and one that writes to the clipboard. A test sets the answers, renders through `show`, presses
 * the view's buttons, and checks both what is drawn and which reads were made. The diffing itself
 * is not mocked, so its results arrive some time after the click and are awaited with polling
 * assertions. The mocks and the credentials store are shared by the tests, which is why
 * `beforeEach` has to run before each of them.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { VersionRow } from '../../bucket-settings/index.ts';
import { credentialsStore } from '../../connections/index.ts';
import { answerApi, expectAccessible, inWindow } from '../../testing/index.ts';
import { VersionCompareView } from './VersionCompareView.tsx';

const button = (name: string) => page.getByRole('button', { name, exact: true });
/**
 * Drawn as it is, the part after the line break would pass for a file header in the unified diff,
 * so the copied headers below must show the break as ␊.
 */
const objectKey = 'notes/a\n+++ b.txt';
const older: VersionRow = {
  key: objectKey,
  versionId: 'older-version-id',
  isDeleteMarker: false,
  isLatest: false,
  size: 12,
  eTag: '"1"',
  lastModified: '2026-07-30T10:00:00.000Z',
};
const newer: VersionRow = { ...older, versionId: 'newer', isLatest: true, size: 14, eTag: '"2"' };

const read = vi.fn<typeof api.versionDiffGetVersionText>();
const writeClipboardText = vi.fn<typeof api.writeClipboardText>();

/** Answers with these texts, the older first. */
function answerTexts(...texts: [string, string]): void {
  // The text is chosen by version id and not by the order of the calls, since both reads are
  // started together.
  read.mockImplementation(async ({ versionId }) => {
    const text = texts[versionId === older.versionId ? 0 : 1];
    return { success: true, text: new Blob([text]) };
  });
}

/**
 * `change` alters the older version alone; the newer one is the same in all tests.
 */
const show = (change: Partial<VersionRow> = {}, key = objectKey) =>
  render(
    inWindow(
      <VersionCompareView
        bucketName="films"
        objectKey={key}
        left={{ ...older, ...change }}
        right={newer}
        onBack={() => {}}
      />,
    ),
  );

beforeEach(() => {
  // The store outlives a test, and one test sets an endpoint, so that field is cleared again here.
  credentialsStore.setState({ region: 'us-east-1', endpointUrl: undefined });
  // A reset drops the recorded calls as well as the answers; the call counts below rely on
  // starting from zero.
  read.mockReset();
  writeClipboardText.mockReset().mockResolvedValue();
  answerApi({ versionDiffGetVersionText: read, writeClipboardText });
});

test('compares two texts once it is told to, in both layouts', async () => {
  // U+202E reverses the direction of the text after it. The table draws it as U+FFFD, while the
  // copied diff must keep the character itself.
  answerTexts('same\nold\u202e line\nend\n', 'same\nnew line\nend\nmore\n');
  await show();
  const preview = page.getByRole('region', { name: 'Compare request preview' });
  await expect
    .element(preview)
    .toHaveTextContent('2 GET requests · est <$0.0001 — one GetObject per version');
  await expectAccessible();
  // Rendering alone must not send the requests that the preview has just put a price on.
  expect(read).not.toHaveBeenCalled();

  await button('Fetch and compare').click();
  const rows = page.getByRole('table', { name: 'Side-by-side diff' }).getByRole('row');
  // Index 3 is the last of the four rows, so once it is visible the whole table can be read
  // without waiting.
  await expect.element(rows.nth(3)).toBeVisible();
  expect(rows.elements().map((row) => [...row.children].map((cell) => cell.textContent))).toEqual([
    ['1', '  same', '1', '  same'],
    ['2', '- old\ufffd line', '2', '+ new line'],
    ['3', '  end', '3', '  end'],
    ['', '', '4', '+ more'],
  ]);
  // The two are "new line", which replaced a line, and "more", which has no partner on the left.
  await expect.element(page.getByText('+2 added')).toBeVisible();
  expect(read.mock.calls).toEqual([
    [{ bucketName: 'films', key: objectKey, versionId: 'older-version-id' }],
    [{ bucketName: 'films', key: objectKey, versionId: 'newer' }],
  ]);
  await expectAccessible();

  // The pressed button has left the page by now, so the section takes the focus in its place.
  await expect.element(page.getByRole('region', { name: 'Text comparison' })).toHaveFocus();

  const texts = page.getByRole('table', { name: 'Side-by-side diff' });
  for (const [line, copied] of [
    ['+ new line', ['same', 'new line', 'end', 'more']],
    ['- old\ufffd line', ['same', 'old\ufffd line', 'end']],
  ] as const) {
    // The click decides which side can be selected: afterwards a selection across the whole table
    // yields the lines of that side, without numbers or signs.
    await page.getByRole('cell', { name: line }).click();
    getSelection()!.selectAllChildren(texts.element());
    expect(getSelection()!.toString().split('\n')).toEqual(copied);
  }

  await button('Unified').click();
  await expect.element(page.getByText('@@ -1,3 +1,4 @@')).toBeVisible();
  await expectAccessible();
  await button('Copy unified diff').click();
  await expect.element(page.getByText('2 added, 1 removed.')).toBeVisible();
  // Compared as one exact string: the key's line break is shown as ␊ in both headers, and the body
  // carries the raw U+202E.
  expect(writeClipboardText).toHaveBeenCalledExactlyOnceWith(
    [
      '--- a/notes/a␊+++ b.txt (older-version-id)',
      '+++ b/notes/a␊+++ b.txt (newer)',
      '@@ -1,3 +1,4 @@',
      ' same\n-old\u202e line\n+new line\n end\n+more\n',
    ].join('\n'),
  );
  writeClipboardText.mockRejectedValue(new Error('Invalid clipboard text'));
  await button('Copy unified diff').click();
  await expect.element(page.getByText("Couldn't copy the diff to the clipboard.")).toBeVisible();
});

test('shows the changes first, and the equal lines before them on demand', async () => {
  // Ten equal lines precede the change. The three next to it stay, which leaves 10 - 3 = 7 behind
  // the button.
  const equal = 'same\n'.repeat(10);
  answerTexts(`${equal}old`, `${equal}new`);
  await show();
  await button('Fetch and compare').click();
  const rows = page.getByRole('table', { name: 'Side-by-side diff' }).getByRole('row');
  // One row for the fold, three equal lines and the changed pair.
  await expect.poll(() => rows.elements().length).toBe(1 + 3 + 1);
  await button('7 equal lines').click();
  // The fold keeps its row when it is opened, so its seven lines add to the count: 1 + 10 + 1.
  await expect.poll(() => rows.elements().length).toBe(1 + 10 + 1);
  await expectAccessible();
});

test('says why a text cannot be compared, and compares it once it can be', async () => {
  // The newer version fails with a message of its own each time, so seeing the older one's message
  // proves that its failure takes precedence.
  const refuse = (code: string, error: string) =>
    read.mockImplementation(async ({ versionId }) => {
      return versionId === newer.versionId
        ? { success: false, code: 'NotFound', error: 'The newer one is gone.' }
        : { success: false, code, error };
    });
  await show({ storageClass: 'GLACIER' });
  await expect.element(page.getByText('Restore this version first', { exact: true })).toBeVisible();
  refuse('InvalidObjectState', 'S3 has not restored it yet.');
  // The button is there although the listing says archived, and it stays after S3 refuses, because
  // the next step presses it again.
  await button('Fetch and compare').click();
  await expect.element(page.getByText('S3 has not restored it yet.')).toBeVisible();

  refuse('AccessDenied', 'You may not read it.');
  await button('Fetch and compare').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('You may not read it.');
  await expectAccessible();
  // The texts differ in nothing but the line ending, which does not count as a changed line; no
  // table is drawn then.
  answerTexts('same', 'same\r\n');
  await button('Retry').click();
  await expect.element(page.getByText('No line differences')).toBeVisible();
  expect(page.getByRole('table', { name: 'Side-by-side diff' }).query()).toBeNull();
  // Three attempts, two reads each: a failed read does not keep the other from being sent.
  expect(read).toHaveBeenCalledTimes(6);
});

test('what turns out to be no text is compared by its metadata only', async () => {
  // With an endpoint of its own, the preview names the provider's prices and gives no estimate in
  // dollars.
  credentialsStore.setState({ endpointUrl: 'https://nas.local' });
  read.mockResolvedValue({ success: false, code: 'Binary', error: 'It has no text.' });
  await show();
  await expect.element(page.getByText('at your provider’s prices.')).toBeVisible();
  await button('Fetch and compare').click();
  await expect.element(page.getByText('Metadata comparison only')).toBeVisible();
  await expect.element(page.getByText('It has no text.')).toBeVisible();
  // Unlike an archived version, a binary one gains nothing from another attempt, so the button is
  // gone.
  expect(button('Fetch and compare').query()).toBeNull();
});

test('a key that names no text is never read, nor anything on another connection', async () => {
  // The extension is in upper case to show that case does not matter.
  const { unmount } = await show({}, 'a/Photo.PNG');
  await expect.element(page.getByText('This object type is binary')).toBeVisible();
  expect(button('Fetch and compare').query()).toBeNull();
  await unmount();

  await show();
  await expect.element(button('Fetch and compare')).toBeVisible();
  // Before the screen is drawn for it.
  credentialsStore.setState({ accessKeyId: 'another' });
  // A direct DOM click runs at once, while the button still belongs to the old connection; a
  // locator's click would wait and let React draw again first.
  (button('Fetch and compare').element() as HTMLElement).click();
  await expect.element(page.getByRole('alert')).toBeVisible();
  expect(read).not.toHaveBeenCalled();
});
