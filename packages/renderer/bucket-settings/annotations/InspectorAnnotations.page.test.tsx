/*
 * Tests the annotations section in a real browser, from the list through the dialogs to the calls
 * that reach the API. A small in-memory store stands in for S3: the mocked calls read and write
 * it, and tests change it directly to play somebody else. The store and the API mocks are set up
 * again before each test, while the fold of the section carries over. Most tests start with open
 * or editNote and then act through the locators below, which look their element up anew at each
 * use.
 */
import type { Api } from '@corvane/bridge/api.ts';
import type { AnnotationEntry } from '@corvane/bridge/bucket-settings/annotations.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { credentialsStore } from '../../connections/index.ts';
import { answerApi, expectAccessible, inWindow, readOnlyProfile, review } from '../../testing/index.ts';
import { InspectorAnnotations } from './InspectorAnnotations.tsx';

/**
 * Matches only the beginning, because the count follows in the same button, as in "Annotations
 * (1)".
 */
const heading = page.getByRole('button', { name: /^Annotations/ });
const dialog = page.getByRole('dialog');
const button = (name: string) => page.getByRole('button', { name, exact: true });
const name = dialog.getByRole('textbox', { name: 'Name' });
/**
 * Exact, or it would also match the viewer named "Content of annotation …", which the dialog can
 * show for somebody else's version.
 */
const content = dialog.getByRole('textbox', { name: 'Content', exact: true });
const shown = (of: string) => page.getByRole('textbox', { name: `Content of annotation ${of}` });

/** What S3 has, by object and name. */
let stored: Record<string, Map<string, string>>;
/**
 * The ETag is made from the payload, so another text gives another ETag, which is how a change by
 * somebody else becomes noticeable. The size counts characters, which equals bytes for the ASCII
 * texts used here.
 */
const entryOf = ([name, payload]: [string, string]): AnnotationEntry => ({
  name,
  size: payload.length,
  lastModified: '2026-07-31T08:00:00Z',
  eTag: `"${payload}"`,
});
const list = vi.fn<Api['objectAnnotationsList']>();
const put = vi.fn<Api['objectAnnotationsPut']>();
const remove = vi.fn<Api['objectAnnotationsDelete']>();

beforeEach(() => {
  // One object with a single annotation and one with none. Another key has no map, and the calls
  // below would fail on it.
  stored = { 'a/b.txt': new Map([['note', 'first']]), c: new Map() };
  // The user agrees to each review unless a test says otherwise. Resetting also drops one-time
  // answers that an earlier test left unused.
  review.mockReset().mockResolvedValue(true);
  // Reads the store at the time of the call, so the next listing shows what a test has changed
  // directly.
  list.mockReset().mockImplementation(async ({ key }) => ({
    success: true,
    annotations: [...stored[key]!].map(entryOf),
    truncated: false,
  }));
  put.mockReset().mockImplementation(async ({ key, name, payload }) => {
    stored[key]!.set(name, payload);
    return { success: true, ...entryOf([name, payload]) };
  });
  remove.mockReset().mockImplementation(async ({ key, name }) => {
    stored[key]!.delete(name);
    return { success: true };
  });
  answerApi({
    objectAnnotationsList: list,
    objectAnnotationsPut: put,
    objectAnnotationsDelete: remove,
    // Works only for a name that is stored, since the entry is built from the payload's length.
    objectAnnotationsGet: async ({ key, name }) => {
      const payload = stored[key]!.get(name)!;
      return { success: true, ...entryOf([name, payload]), payload };
    },
  });
});

/**
 * Not reset before each test; the test that looks at its calls does so itself.
 */
const onQuery = vi.fn();
/**
 * The key mounts the section anew for another object, as its users must do too.
 */
const section = (objectKey: string, objectETag?: string) =>
  inWindow(
    <InspectorAnnotations key={objectKey} bucketName="photos" {...{ objectKey, objectETag, onQuery }} />,
  );

/** Shows them for an object. The section stays as the user has left it. */
async function open(objectKey = 'a/b.txt', objectETag?: string) {
  // Clicks only a folded section, since a click on an open one would fold it. The heading must be
  // there before its state can be read.
  const screen = await render(section(objectKey, objectETag));
  await expect.element(heading).toBeVisible();
  if (heading.element().ariaExpanded === 'false') await heading.click();
  return screen;
}

/**
 * Waits for the stored text before returning, so that a test does not type into an editor that is
 * still loading.
 */
async function editNote() {
  await open('a/b.txt', '"1"');
  await button('View note').click();
  await button('Edit').click();
  await expect.element(content).toHaveTextContent('first');
}

test('lists, shows, writes and deletes annotations', async () => {
  // Stored without a space after the colon, yet looked for with one below: the viewer lays JSON
  // out.
  stored['a/b.txt']!.set('note', '{"a":[1]}');
  await open('a/b.txt', '"1"');
  await expect.element(heading).toHaveTextContent('Annotations (1)');
  await button('View note').click();
  await expect.element(shown('note').getByText('"a": [')).toBeVisible();
  await expectAccessible();

  await button('Add annotation').click();
  await expect.element(name).toHaveFocus();
  await expect.element(button('Review and save')).toBeDisabled();
  // A name that is taken blocks the save even though the text is fine.
  await name.fill('note');
  await content.fill('lake\n[ ');
  await expect.element(dialog).toHaveTextContent('An annotation with this name exists. Edit it instead.');
  await expectAccessible(dialog.element());
  // A name that plain JavaScript objects treat specially. It has to go through listing, saving,
  // viewing and deleting like any other.
  await name.fill('__proto__');
  // The same text is fine as text but not as JSON, so the choice of format alone blocks the save
  // and the return to text frees it.
  await button('json').click();
  await expect.element(dialog).toHaveTextContent('Invalid JSON: ');
  await expect.element(button('Format')).toBeDisabled();
  await expect.element(button('Review and save')).toBeDisabled();
  await button('text').click();
  await button('Review and save').click();
  await expect.element(page.getByText('"__proto__" saved on b.txt.')).toBeVisible();
  await expect.element(dialog).not.toBeInTheDocument();
  // Nobody clicked View: saving made it the viewed one. Line breaks do not appear in the text
  // content, hence "lake[".
  await expect.element(shown('__proto__')).toHaveTextContent('lake[');
  // What the put and the delete have in common. Both must carry the object's ETag and the
  // confirmation.
  const object = { bucketName: 'photos', key: 'a/b.txt', objectETag: '"1"', confirm: true };
  // The line break and the space at the end must arrive untouched.
  expect(put).toHaveBeenCalledExactlyOnceWith({ ...object, name: '__proto__', payload: 'lake\n[ ' });
  // The 7 bytes are four for "lake" and one each for the line break, the bracket and the space.
  expect(review).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({
      operation: 's3-object-mutation',
      resource: 's3://photos/a/b.txt → annotation "__proto__"',
      details: expect.arrayContaining([
        'Adds annotation "__proto__" (7 bytes) with one PutObjectAnnotation request.',
      ]),
    }),
  );

  await button('Delete __proto__').click();
  await button('Delete annotation').click();
  await expect.element(page.getByText('"__proto__" was removed.')).toBeVisible();
  await expect.element(dialog).not.toBeInTheDocument();
  // Back from two to the one that was there at first.
  await expect.element(heading).toHaveTextContent('Annotations (1)');
  expect(remove).toHaveBeenCalledExactlyOnceWith({ ...object, name: '__proto__' });
});

// Goes through Escape, a declined review and a refused request in turn; the draft must outlive
// each of them, and only Cancel discards it.
test('what was typed survives all but Cancel', async () => {
  await editNote();
  await content.fill('mine');
  await userEvent.keyboard('{Escape}');
  await expect.element(dialog).not.toBeInTheDocument();
  await button('Edit').click();
  await expect.element(dialog).toHaveTextContent('Not saved yet');

  // Declines just the next review; the one after it is accepted again by default.
  review.mockResolvedValueOnce(false);
  await button('Review and save').click();
  // The click returns before the review has been asked for, so this waits for the call.
  await expect.poll(() => review.mock.calls.length).toBe(1);
  put.mockResolvedValueOnce({ success: false, code: 'AccessDenied', error: 'You may not write.' });
  // The declined attempt has to end first, as the button takes no second click until then.
  await expect.element(button('Review and save')).toBeEnabled();
  await button('Review and save').click();
  await expect.element(page.getByText('You may not write.')).toBeVisible();
  await expect.element(content).toHaveTextContent('mine');

  await button('Cancel').click();
  await expect.element(dialog).not.toBeInTheDocument();
  await button('Edit').click();
  // The stored text again, as the refused request wrote nothing.
  await expect.element(content).toHaveTextContent('first');
  await expect.element(dialog).not.toHaveTextContent('Not saved yet');
});

test('replaces nothing that somebody else has written meanwhile, unless the user wants to', async () => {
  await editNote();
  await content.fill('mine');
  // Written past the app, which still holds the entry with the ETag of "first".
  stored['a/b.txt']!.set('note', 'theirs');
  await button('Review and save').click();
  await button('Show theirs').click();
  await expect.element(dialog.getByText('theirs', { exact: true })).toBeVisible();
  // The change was found before anything was sent.
  expect(put).not.toHaveBeenCalled();

  // Who closes the dialog now has agreed to nothing.
  await userEvent.keyboard('{Escape}');
  await expect.element(dialog).not.toBeInTheDocument();
  await button('Edit').click();
  // The first save after reopening must warn again, although the same change was already shown
  // before Escape.
  await button('Review and save').click();
  await expect.element(dialog).toHaveTextContent('Somebody else has changed this annotation meanwhile');
  expect(put).not.toHaveBeenCalled();

  // The user has now seen "theirs", but not that it is gone, so the next save has to stop once
  // more.
  stored['a/b.txt']!.delete('note');
  await button('Review and save').click();
  await expect.element(dialog).toHaveTextContent('This annotation is gone');
  await expect.element(content).toHaveTextContent('mine');
  // This time the refusal comes from the request itself and is told as a replaced object. Saving
  // again then goes through.
  put.mockResolvedValueOnce({ success: false, code: 'PreconditionFailed', error: 'Replaced' });
  await button('Review and save').click();
  await expect.element(dialog).toHaveTextContent('The object was replaced meanwhile');
  await button('Review and save').click();
  await expect.element(dialog).not.toBeInTheDocument();
  expect(stored['a/b.txt']!.get('note')).toBe('mine');
});

// An editor that turned CRLF into LF would change lines the user never touched.
test('keeps the line ends of Windows', async () => {
  stored['a/b.txt']!.set('note', 'a\r\nb\r\n');
  await open();
  await button('View note').click();
  await button('Edit').click();
  await expect.element(content).toHaveFocus();
  // Typed, not filled, because filling would replace the whole text and its line ends. The caret
  // starts at the beginning, so the x comes first.
  await userEvent.keyboard('x');
  await button('Review and save').click();
  await expect.element(dialog).not.toBeInTheDocument();
  expect(stored['a/b.txt']!.get('note')).toBe('xa\r\nb\r\n');
});

test('a list that cannot be read says why, and nothing is written before it is', async () => {
  // Only the first listing fails; Retry gets the usual answer.
  list.mockResolvedValueOnce({ success: false, code: 'AccessDenied', error: 'You may not list.' });
  await open();
  await expect.element(page.getByRole('alert')).toHaveTextContent('You may not list.');
  await expect.element(button('Add annotation')).toBeDisabled();
  await button('Retry').click();
  await expect.element(button('View note')).toBeVisible();
  await expect.element(button('Add annotation')).toBeEnabled();
});

test('an answer for an object that was left is not shown', async () => {
  // Held back by hand, so that the first object's answer arrives after the second object is
  // already shown.
  const late = Promise.withResolvers<Awaited<ReturnType<Api['objectAnnotationsList']>>>();
  list.mockReturnValueOnce(late.promise);
  const screen = await open();
  await expect.poll(() => list.mock.calls.length).toBe(1);
  await screen.rerender(section('c'));
  await expect.element(page.getByText('No annotations yet.')).toBeVisible();
  late.resolve({ success: true, annotations: [entryOf(['note', 'x'])], truncated: false });
  // Nothing should change, so there is nothing to wait for; the pause gives a wrong update time to
  // appear.
  await new Promise((next) => setTimeout(next, 50));
  await expect.element(heading).toHaveTextContent('Annotations (0)');
});

test('a read-only profile shows them and offers no change', async () => {
  // Comes on top of the answers set before each test, which the listing still needs.
  answerApi(readOnlyProfile);
  await open();
  // Edit belongs to the viewed content, so its absence means something only while an annotation is
  // viewed.
  await button('View note').click();
  await expect.element(shown('note')).toBeVisible();
  await expect.element(page.getByText('This profile is read-only')).toBeVisible();
  for (const change of ['Add annotation', 'Edit', 'Delete note'])
    await expect.element(button(change)).not.toBeInTheDocument();
});

test('asks compatible servers for nothing', async () => {
  const { endpointUrl } = credentialsStore.getState();
  credentialsStore.setState({ endpointUrl: 'https://s3.home.test' });
  // Rendered directly, as open would wait for a heading that must not appear. Nothing unfolds the
  // section here, so it has to be open already.
  const screen = await render(section('a/b.txt'));
  expect(screen.container.textContent).toBe('');
  // Puts back the store that all tests share, and shows that the section appears without a new
  // render.
  credentialsStore.setState({ endpointUrl });
  await expect.element(button('View note')).toBeVisible();
  // Counts both halves: the one call came after the switch back, none before it.
  expect(list).toHaveBeenCalledOnce();
});

// Three states: a query that is ready, a table that is configured but has no query yet, and no
// table at all. An empty notice means that Athena should open.
test.each([
  [{ configured: true }, 'select 1', ''],
  [{ configured: true }, undefined, 'then wait for AWS to create it.'],
  [{ configured: false }, undefined, 'Enable live S3 Metadata with the annotation table'],
])('the way to Athena with the table %o and the query %s', async (status, annotationQuery, notice) => {
  const getS3MetadataStatus = vi.fn(async () => ({ success: true as const, status, annotationQuery }));
  answerApi({ getS3MetadataStatus });
  // Needed because the cases share this mock, and the first one expects exactly one call.
  onQuery.mockReset();
  await open();
  await button('Query annotations in Athena').click();
  if (notice) await expect.element(page.getByText(notice)).toBeVisible();
  else await expect.poll(() => onQuery.mock.calls).toEqual([[annotationQuery]]);
  expect(getS3MetadataStatus).toHaveBeenCalledWith({ bucketName: 'photos', annotationKey: 'a/b.txt' });
});
