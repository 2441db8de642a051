/*
 * Exercises the Inspector pane in a browser page, with the API answered by mocks. The stores and
 * the common mocks are shared, so they are reset before each test. Every test then calls inspect,
 * which renders the pane and returns one spy that records opened tools, closing and clearing in
 * order. With show a test swaps the object inside the mounted pane, which is how leaving, passing
 * by and late answers are played through. The status text tells when the metadata has settled, so
 * requests can be counted after it.
 */
import type { ObjectMetadata } from '@corvane/bridge/bucket-settings/objectMetadata.ts';
import { useState } from 'react';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { credentialsStore, regionStore } from '../../connections/index.ts';
import { answerApi, expectAccessible, holdTime, inWindow, listedFile } from '../../testing/index.ts';
import { inspectorStore, type ObjectListItem } from '../../window/index.ts';
import { InspectorPane } from './InspectorPane.tsx';
import type { InspectorPaneProps } from './inspectorPaneProps.ts';

/**
 * The usual answer. The ETag keeps its quotes as S3 sends them, while the pane is expected to show
 * plain abc.
 */
const found: ObjectMetadata = {
  contentLength: 1536,
  lastModified: '2026-07-31T10:00:00.000Z',
  eTag: '"abc"',
  userMetadata: {},
};

const getObjectMetadata = vi.fn<typeof api.getObjectMetadata>();
const writeClipboardText = vi.fn(async () => {});
const getObjectTagging = vi.fn(async () => ({ success: true as const, tags: [] }));

// mockReset also drops one-time answers that a test queued but did not use, so the usual answers
// have to be set again. The tagging mock keeps one answer throughout and needs only its calls
// cleared.
beforeEach(() => {
  inspectorStore.setState(inspectorStore.getInitialState());
  credentialsStore.setState(credentialsStore.getInitialState());
  regionStore.setState({ region: 'eu-west-1' });
  getObjectMetadata.mockReset().mockResolvedValue({ success: true, metadata: found });
  writeClipboardText.mockReset().mockResolvedValue();
  getObjectTagging.mockClear();
});

/**
 * Adds the three common answers to those a test has given through answerApi before. The props come
 * last in the pane, so a test can replace any default, even the handlers.
 */
async function inspect(props: Partial<InspectorPaneProps>) {
  answerApi({ getObjectMetadata, getObjectTagging, writeClipboardText });
  const calls = vi.fn();
  const log =
    (name: string) =>
    (...args: unknown[]) =>
      calls(name, ...args);
  const pane = {
    bucketName: 'photos',
    item: undefined,
    selectedItems: [],
    onClose: log('close'),
    // Records the tool's id followed by its items, so a tool opened for one object reads [id,
    // item], and one opened with no items reads [id]. A draft is not recorded.
    openTool: (id, { items = [] } = {}) => calls(id, ...items),
    onClearSelection: log('clear'),
    ...props,
  } satisfies InspectorPaneProps;
  await render(inWindow(<Screen {...pane} />));
  return calls;
}

/** Shows another object in the pane. */
let show: (item: ObjectListItem) => void;
function Screen(props: InspectorPaneProps) {
  // The prop is only the first value. Later objects come through show, which keeps the pane
  // mounted and the checked items as they were. Since show is set during rendering, it can be
  // called only after inspect.
  const [item, setItem] = useState(props.item);
  show = setItem;
  return (
    <div className="h-screen">
      <InspectorPane {...props} item={item} />
    </div>
  );
}
/** Above the permissions. */
const about = page.getByRole('region', { name: /^(Object|Selection)$/ });
/** Presses the Inspector's own button, which is the first where two have the same name. */
const press = (name: string) => about.getByRole('button', { name, exact: true }).first().click();
/**
 * Matches the beginnings of the loading, loaded, failed and not found messages, so one locator
 * follows the status through its changes.
 */
const status = page.getByText(/^(Loading object metadata…|Object metadata loaded\.|Failed to|Object not)/);

test('one object: what it is, where it is, and what can be done with it', async () => {
  // A length of 0 must appear as '0 B' and not count as absent. The legal hold is OFF and
  // Cache-Control is not given, so neither may have a row.
  getObjectMetadata.mockResolvedValue({
    success: true,
    metadata: {
      ...found,
      contentLength: 0,
      contentType: 'image/png',
      checksumAlgorithm: 'SHA256',
      checksumValue: 'c2hh',
      objectLockMode: 'COMPLIANCE',
      objectLockLegalHoldStatus: 'OFF',
      userMetadata: { author: 'Ada' },
    },
  });
  // The spaces at both ends, the double slash, the percent sign and the plus must survive copying.
  // The S3 URI and the ARN keep them as they are, while the HTTPS URL turns the space into %20, %
  // into %25 and + into %2B, and leaves the slashes.
  const item = listedFile(' a//100% +.txt ');
  // One checked file is not yet a selection, so the pane still shows the object.
  const calls = await inspect({ item, selectedItems: [item] });
  await expect.element(status).toHaveTextContent('Object metadata loaded.');
  for (const text of ['0 B', 'image/png', 'abc', 'Checksum (SHA256)', 'c2hh', 'COMPLIANCE', 'author', 'Ada'])
    await expect.element(page.getByText(text, { exact: true })).toBeVisible();
  expect(page.getByText(/Legal hold|Cache-Control/).elements()).toEqual([]);
  await expectAccessible();

  for (const name of ['S3 URI', 'HTTPS URL', 'ARN']) await press(`Copy ${name}`);
  expect(writeClipboardText.mock.calls).toEqual([
    ['s3://photos/ a//100% +.txt '],
    ['https://photos.s3.eu-west-1.amazonaws.com/%20a//100%25%20%2B.txt%20'],
    ['arn:aws:s3:::photos/ a//100% +.txt '],
  ]);
  // Maps each button to the tool it opens. The buttons are pressed in this order, so the recorded
  // calls can be compared with the values directly.
  const actions = {
    Preview: 'object-preview',
    Download: 'object-download',
    'Share link': 'object-presigned-url',
    Rename: 'object-rename',
    'Edit tags': 'object-tags',
    'Edit metadata': 'object-metadata',
    Versions: 'object-versions',
    Delete: 'object-delete',
  };
  for (const name of Object.keys(actions)) await press(name);
  expect(calls.mock.calls).toEqual(Object.values(actions).map((id) => [id, item]));
});

test('in a small window sharing, renaming and deleting stay in sight, however far the object is scrolled', async () => {
  // The viewport outlives the test, so its size is put back even when an expectation fails.
  const { innerWidth, innerHeight } = window;
  onTestFinished(() => page.viewport(innerWidth, innerHeight));
  // The Inspector of a window of 900 x 600 pixels.
  await page.viewport(235, 548);
  // Half of 548 pixels leaves the object 274 pixels. The head sticks only where its container is
  // at least 11rem high, so a much smaller share would test the other case.
  inspectorStore.setState({ objectPermissionsSplitRatio: 0.5 });
  await inspect({ item: listedFile(`${'A long name '.repeat(20)}.txt`) });
  const expectActions = async () => {
    for (const name of ['Share link', 'Rename', 'Delete'])
      await expect.element(about.getByRole('button', { name }).first()).toBeInViewport({ ratio: 1 });
  };
  await expectActions();
  // The last button of this name heads the history, far below the actions. That the copy button
  // has left the view proves that the pane did scroll, without which the second check would say
  // nothing.
  about.getByRole('button', { name: 'Versions' }).last().element().scrollIntoView();
  await expect.element(page.getByRole('button', { name: 'Copy S3 URI' })).not.toBeInViewport();
  await expectActions();
});

test('what the list knows shows at once, and late answers for an object that was left do not', async () => {
  const late = Promise.withResolvers<Awaited<ReturnType<typeof api.getObjectMetadata>>>();
  // Only the first read, that of 'a', is held back. The read of 'b' gets the usual answer.
  getObjectMetadata.mockReturnValueOnce(late.promise);
  await inspect({ item: listedFile('a', { size: 1 }) });
  // This size can only come from the list, as the metadata is still pending.
  await expect.element(page.getByText('1 B', { exact: true })).toBeVisible();
  await expect.element(status).toHaveTextContent('Loading object metadata…');
  show(listedFile('b'));
  await expect.element(status).toHaveTextContent('Object metadata loaded.');
  // The answer for 'a' arrives while 'b' is shown. Had it been taken over, its content type would
  // stand where 'unset' is expected.
  late.resolve({ success: true, metadata: { ...found, contentType: 'text/late' } });
  await late.promise;
  await expect.element(page.getByText('unset')).toBeVisible();
});

test('of objects that somebody passes by, only the last is read', async () => {
  // With the clock held, the pause that counts as resting on an object ends only when the test
  // moves time on.
  holdTime();
  await inspect({ item: listedFile('0') });
  await expect.element(status).toHaveTextContent('Object metadata loaded.');
  // Waiting for each heading makes sure that every object was really shown. Without it the three
  // changes could merge into one, and nothing would have been passed by.
  for (const key of '123') {
    show(listedFile(key));
    await expect.element(page.getByRole('heading', { name: key, exact: true })).toBeVisible();
  }
  await expect.element(status).toHaveTextContent('Loading object metadata…');
  await vi.advanceTimersByTimeAsync(200);
  await expect.element(status).toHaveTextContent('Object metadata loaded.');
  // The first object is read without any wait, 1 and 2 are skipped, and 3 is read after the pause.
  // The tags follow the same resting key, hence two requests for them as well.
  expect(getObjectMetadata.mock.calls.map(([{ key }]) => key)).toEqual(['0', '3']);
  expect(getObjectTagging).toHaveBeenCalledTimes(2);
});

// Each row holds the code, the error, the text in the pane and the status. In the last row title
// and message run together, because the text of neighbouring elements is joined without a space.
test.each([
  ['AccessDenied', 'Access Denied', 'No permission to read the metadata', 'Failed to load object metadata.'],
  ['NotFound', 'NotFound', 'This object is gone', 'Object not found or inaccessible.'],
  ['NotImplemented', 'Not here', "Couldn't load metadataNot here", 'Failed to load object metadata.'],
])('%s is told with a way to try again, and the rest stays usable', async (code, error, text, told) => {
  // Only the first read fails, so 'Try again' meets the usual answer.
  getObjectMetadata.mockResolvedValueOnce({ success: false, code, error });
  const calls = await inspect({ item: listedFile('a') });
  await expect.element(page.getByText(text).first()).toBeVisible();
  await expect.element(status).toHaveTextContent(told);
  // The size stays in sight although the metadata failed, since the list knows it too.
  await expect.element(page.getByText('1.50 KB')).toBeVisible();
  await expectAccessible();
  await press('Download');
  expect(calls).toHaveBeenCalledOnce();
  await press('Try again');
  await expect.element(status).toHaveTextContent('Object metadata loaded.');
});

test('an object that was replaced is read anew, by itself and with Refresh', async () => {
  await inspect({ item: listedFile('a') });
  await expect.element(status).toHaveTextContent('Object metadata loaded.');
  const lastModified = '2026-08-01T00:00:00.000Z';
  // The read that the replacement sets off is refused, and every later one succeeds with the new
  // ETag.
  getObjectMetadata
    .mockResolvedValueOnce({ success: false, code: 'AccessDenied', error: 'Access Denied' })
    .mockResolvedValue({ success: true, metadata: { ...found, lastModified, eTag: '"new"' } });
  // The key is the same and only the date differs, which is enough to have the object read again.
  show(listedFile('a', { lastModified: new Date(lastModified) }));
  await expect.element(page.getByText('No permission to read the metadata')).toBeVisible();
  // The former object's ETag must not stay beside the error, as it no longer describes what is
  // stored.
  expect(page.getByText('abc', { exact: true }).elements()).toEqual([]);
  await press('Try again');
  await expect.element(page.getByText('new', { exact: true })).toBeVisible();
  await expect.poll(() => getObjectTagging.mock.calls.length).toBe(2);

  await press('Refresh');
  await expect.poll(() => getObjectTagging.mock.calls.length).toBe(3);
  // The four reads are the first one, the refused one, 'Try again' and 'Refresh'.
  expect(getObjectMetadata).toHaveBeenCalledTimes(4);
  // The list has the object no longer.
  getObjectMetadata.mockResolvedValue({ success: false, code: 'NotFound', error: 'NotFound' });
  // Losing its date and size in the list makes the object be read once more, and now it is not
  // found. Its tags are hidden and not removed, so the last check asks for visibility and not for
  // absence.
  show(listedFile('a', { lastModified: undefined, size: undefined }));
  await expect.element(page.getByText('This object is gone')).toBeVisible();
  expect(page.getByText('new', { exact: true }).elements()).toEqual([]);
  await expect.element(page.getByText('No tags on this object.').first()).not.toBeVisible();
});

test('a quick link is copied, and belongs to its object and connection', async () => {
  const url = 'https://photos.example/a?signature';
  const generatePresignedUrl = vi.fn<typeof api.generatePresignedUrl>(async () => ({ success: true, url }));
  answerApi({ generatePresignedUrl });
  // The first copy fails, so the link has to stay in the panel to be copied by hand.
  writeClipboardText.mockRejectedValueOnce(new Error('Busy'));
  await inspect({ item: listedFile('a') });
  await press('Presign 15m');
  await expect.element(page.getByText('copy manually from the panel')).toBeVisible();
  // 15 minutes are 15 × 60 = 900 seconds.
  expect(generatePresignedUrl).toHaveBeenCalledWith({
    bucketName: 'photos',
    key: 'a',
    expiresInSeconds: 900,
  });
  await expectAccessible();
  await press('Copy presigned URL');
  expect(writeClipboardText).toHaveBeenLastCalledWith(url);

  // A link is signed for one connection, so it must vanish when the profile changes, even though
  // the object stays the same.
  credentialsStore.setState({ profileName: 'other' });
  await expect.element(page.getByText(url)).not.toBeInTheDocument();
  // This link is held back until 'b' is shown. It may then be neither displayed nor copied, so the
  // clipboard count stays at two: the failed copy and the one by hand.
  const late = Promise.withResolvers<Awaited<ReturnType<typeof api.generatePresignedUrl>>>();
  generatePresignedUrl.mockReturnValueOnce(late.promise);
  await press('Presign 15m');
  show(listedFile('b'));
  await expect.element(page.getByRole('heading', { name: 'b', exact: true })).toBeVisible();
  late.resolve({ success: true, url });
  await expect.element(page.getByRole('button', { name: 'Presign 15m' })).toBeEnabled();
  expect(page.getByText(url).elements()).toEqual([]);
  expect(writeClipboardText).toHaveBeenCalledTimes(2);
});

test('a small picture is shown, and an archived object can be restored', async () => {
  const dot = 'data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7';
  // Fetching the data URL gives a real Blob that the browser can draw, so the image truly becomes
  // visible.
  const previewBlob = await (await fetch(dot)).blob();
  const previewObject = vi.fn(async () => ({
    success: true as const,
    metadata: { size: 43, mime: 'image/gif' },
    previewBlob,
  }));
  answerApi({ previewObject });
  const calls = await inspect({ item: listedFile('dot.gif') });
  await expect.element(page.getByRole('img', { name: 'dot.gif' })).toBeVisible();

  // The answer goes by the key: who passes an object quickly does not have it read.
  getObjectMetadata.mockImplementation(async ({ key }) => ({
    success: true,
    metadata: { ...found, storageClass: key === 'old.gif' ? 'GLACIER' : undefined },
  }));
  // The class in the list is enough for the notice to appear, and the metadata for this key then
  // agrees with it.
  show(listedFile('old.gif', { storageClass: 'GLACIER' }));
  await expect.element(page.getByText('This object is archived')).toBeVisible();
  await press('Restore…');
  expect(calls.mock.calls).toEqual([['object-restore', expect.objectContaining({ key: 'old.gif' })]]);
  // Renaming is refused for the archived object, but the button keeps its place.
  await expect.element(page.getByRole('button', { name: 'Rename' })).toHaveAttribute('aria-disabled', 'true');
  // A large picture is not read unasked.
  show(listedFile('large.gif', { size: 5 * 1024 ** 2 }));
  // Waiting for the notice to go shows that the pane has moved on to the large picture before the
  // next object is shown.
  await expect.element(page.getByText('This object is archived')).not.toBeInTheDocument();
  // A small picture is not read again for who comes back to it.
  show(listedFile('dot.gif'));
  await expect.element(page.getByRole('img', { name: 'dot.gif' })).toBeVisible();
  // Four views cause one read: the archived and the large picture are not read, and the return to
  // dot.gif uses what was read before.
  expect(previewObject).toHaveBeenCalledOnce();
});

test('what is checked is summed up, with the folders that would be deleted as well', async () => {
  // File 0 has 0 bytes and the others 1024 each. The last is replaced below by one of unknown
  // size, so 23 × 1024 bytes remain, shown as 23.00 KB.
  const files = Array.from({ length: 25 }, (_, index) =>
    listedFile(`${index}.txt`, { size: index ? 1024 : 0 }),
  );
  // With the folder, which has no size either, this makes the '2 unknown'.
  files[24] = listedFile('24.txt', { size: undefined, storageClass: 'GLACIER' });
  const folder = listedFile('c/', { isFolder: true, size: undefined, storageClass: undefined });
  // The checked items take precedence over the object 'a', which is given as well.
  const calls = await inspect({ item: listedFile('a'), selectedItems: [...files, folder] });
  await expect.element(page.getByText('25 files and 1 folder')).toBeVisible();
  await expect.element(page.getByText('23.00 KB')).toBeVisible();
  for (const text of ['2 unknown', 'STANDARD', 'GLACIER', '(showing 20 of 25)', '…and 5 more'])
    await expect.element(page.getByText(text, { exact: true })).toBeVisible();
  // At most 20 names are listed. The folder is left out of that count, so 25 files leave '…and 5
  // more'.
  expect(about.getByRole('listitem').elements()).toHaveLength(20);
  await expectAccessible();
  await press('Edit tags');
  // Deleting counts the folder too, 25 + 1 = 26, whereas tagging receives the files alone, as the
  // last expectation shows.
  await press('Delete 26');
  await press('Clear selection');
  expect(calls.mock.calls.map(([name]) => name)).toEqual(['selection-tag', 'selection-delete', 'clear']);
  expect(calls.mock.calls[0]!.slice(1)).toEqual(files);
});

test('one checked file beside a folder leaves the inspected object in sight', async () => {
  // Folders do not count towards a selection, and a single file is not more than one.
  await inspect({
    item: listedFile('a'),
    selectedItems: [listedFile('b'), listedFile('c/', { isFolder: true })],
  });
  await expect.element(page.getByRole('heading', { name: 'Object', exact: true })).toBeVisible();
});

test('with no object the permissions have the whole Inspector, and Escape closes it', async () => {
  // A folder counts as no object, so the permissions panel gets the whole height and the close
  // button.
  const calls = await inspect({ item: listedFile('a/', { isFolder: true }) });
  await expect.element(page.getByRole('heading', { name: 'Permissions' })).toBeVisible();
  expect(about.elements()).toEqual([]);
  await expectAccessible();
  // The first Escape is for the tooltip.
  (page.getByRole('button', { name: 'Close inspector' }).element() as HTMLElement).focus();
  // Leaving the button and coming back with the keyboard brings up its tooltip, which the first
  // Escape must close without closing the pane.
  await userEvent.keyboard('{Tab}{Shift>}{Tab}{/Shift}');
  await expect.element(page.getByRole('tooltip')).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByRole('tooltip')).not.toBeInTheDocument();
  expect(calls).not.toHaveBeenCalled();
  await userEvent.keyboard('{Escape}');
  expect(calls.mock.calls).toEqual([['close']]);
});

test('the keyboard stays in the Inspector when a shortcut shows another of the permissions', async () => {
  answerApi({
    getBucketCors: async () => ({ success: true, rules: [] }),
    getBucketPolicy: async () => ({ success: true, policy: null }),
  });
  inspectorStore.setState({ permissionsTab: 'cors' });
  const calls = await inspect({});
  // The click puts the focus on a button that disappears with the CORS tab. Unless the pane then
  // takes the focus itself, the Escape below would not reach its key handler.
  await page.getByRole('button', { name: 'Copy CORS' }).click();
  await inspectorStore.getState().setPermissionsTab('policy');
  await expect.element(page.getByRole('textbox', { name: 'Bucket policy JSON' })).toBeVisible();
  await userEvent.keyboard('{Escape}');
  expect(calls.mock.calls).toEqual([['close']]);
});

test('object and permissions share the height, and typing goes on when another object is clicked', async () => {
  // Starts without an object, so that the permissions are mounted before the object's section
  // appears above them.
  await inspect({});
  const close = page.getByRole('button', { name: 'Close inspector' });
  await expect.element(close).toBeVisible();
  // Keeps the DOM node itself and not a locator, which would also find a newly made tab. That it
  // is still connected later proves that the panel was not mounted anew, which would lose typed
  // text.
  const tab = page.getByRole('tab', { name: 'ACL' }).element();
  show(listedFile('a'));
  const line = page.getByRole('separator', { name: 'Resize object inspector vs. permissions panels' });
  // The separator tells the object's share in percent, here 65. There is still one close button,
  // because the permissions panel gives up its own when an object is shown.
  await expect.element(line).toHaveAttribute('aria-valuenow', '65');
  expect(close.elements()).toHaveLength(1);
  expect(tab.isConnected).toBe(true);
  (line.element() as HTMLElement).focus();
  await userEvent.keyboard('{Home}');
  // Home moves the line to its lower bound, a fifth of the height for the object.
  expect(inspectorStore.getState().objectPermissionsSplitRatio).toBe(0.2);
});

test('the policy has the whole Inspector where the user wants it so and the window is wide enough', async () => {
  const { innerWidth, innerHeight } = window;
  onTestFinished(() => page.viewport(innerWidth, innerHeight));
  inspectorStore.setState({ permissionsTab: 'policy', policyLayout: 'side-by-side' });
  // One pixel too narrow for the policy to stand alone, although the user's layout asks for it.
  await page.viewport(759, 600);
  const calls = await inspect({ item: listedFile('a') });
  const object = page.getByRole('heading', { name: 'Object', exact: true });
  await expect.element(object).toBeVisible();
  // The click serves to put the focus on this button. The pane stays, as the test only records the
  // closing, and that record is cleared before Escape is tried.
  await press('Close inspector');
  calls.mockClear();
  await page.viewport(760, 600);
  await expect.element(object).not.toBeInTheDocument();
  // What had the focus is gone, and Escape is still for the Inspector.
  await userEvent.keyboard('{Escape}');
  expect(calls.mock.calls).toEqual([['close']]);
  // The first toggle brings the object back at the same width, and the second gives the policy the
  // whole pane again.
  inspectorStore.getState().togglePolicyLayout();
  await expect.element(object).toBeVisible();
  inspectorStore.getState().togglePolicyLayout();
  await expect.element(object).not.toBeInTheDocument();

  // A server without policies is not asked for one.
  const profile = { label: 'Garage', capabilities: { bucketPolicy: { status: 'unsupported' } } };
  // The profile answers for the endpoint set below and marks bucket policies as unsupported, so
  // the pane has to say so instead of showing an editor.
  answerApi({ compatibleEndpointAnalyze: async () => ({ success: true, profile }) as never });
  credentialsStore.setState({ endpointUrl: 'https://garage.example.com' });
  await expect.element(page.getByText('Bucket policy is unavailable for this connection')).toBeVisible();
});

test('the history of an object that is gone stays, and Refresh reads it anew', async () => {
  // Every read finds nothing, yet the versions must stay reachable, since they are what can bring
  // the object back.
  getObjectMetadata.mockResolvedValue({ success: false, code: 'NotFound', error: 'NotFound' });
  const marker = { key: 'a', versionId: 'marker', isLatest: true };
  // A delete marker on top of v1 is how S3 keeps an object that was deleted in a versioned bucket.
  const listObjectVersions = vi.fn<typeof api.listObjectVersions>(async () => ({
    success: true,
    versions: [{ key: 'a', versionId: 'v1' }],
    deleteMarkers: [marker],
  }));
  answerApi({ listObjectVersions });
  await inspect({ item: listedFile('a') });
  await expect.element(page.getByText('This object is gone')).toBeVisible();
  // Asking for a collapsed button picks the heading of the history and not the action of the same
  // name.
  await about.getByRole('button', { name: 'Versions', expanded: false }).click();
  await expect.element(page.getByRole('button', { name: 'Restore version v1' })).toBeVisible();
  await press('Refresh');
  // The first request came from opening the history, the second from 'Refresh'.
  await expect.poll(() => listObjectVersions.mock.calls.length).toBe(2);
});
