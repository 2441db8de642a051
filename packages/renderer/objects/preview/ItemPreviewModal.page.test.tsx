/*
 * Renders the preview dialog in a real browser page against a faked bridge, and checks what a user
 * sees and can do with one object. Two mocks steer it: `previewObject` answers the content and
 * `restoreState` the state with the archive. A test sets their replies, calls `show` and waits on
 * the shared `dialog` locator. Replies that change midway stand for a change in the bucket, and
 * call counts tell whether the dialog asked too often or too seldom. Both mocks are reset before
 * each test, so that neither replies nor counts carry over.
 */
import type { Api } from '@corvane/bridge/api.ts';
import type { RestoreState } from '@corvane/bridge/bucket-settings/archive.ts';
import type { EndpointAnalysis } from '@corvane/bridge/connections/compatibleEndpoints.ts';
import type { ObjectAddress, ObjectPreview, PreviewMetadata } from '@corvane/bridge/objects/browsing.ts';
import { useState } from 'react';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { credentialsStore } from '../../connections/index.ts';
import { answerApi, expectAccessible, inWindow, review } from '../../testing/index.ts';
import type { OpenTool } from '../../window/index.ts';
import { itemOfKey } from '../browser/useBrowserTools.ts';
import { ItemPreviewModal } from './ItemPreviewModal.tsx';

/**
 * A locator looks the dialog up anew at each use, so this one finds the preview and also the link
 * dialog that takes its place.
 */
const dialog = page.getByRole('dialog');
const button = (name: string) => page.getByRole('button', { name, exact: true });

const previewObject = vi.fn<(request: object) => Promise<ObjectPreview>>();
/**
 * Each character of the content becomes one byte, so binary files can be written as strings;
 * characters above 0xff would lose their upper bits. Without content there is no blob, as in the
 * replies for objects that are too large or archived. The default size of 2,048 bytes is what the
 * dialog shows as "2.00 KB".
 */
const preview = (mime: string, content?: string, metadata?: Partial<PreviewMetadata>): ObjectPreview => ({
  success: true,
  metadata: { size: 2_048, mime, lastModified: '2026-07-18T10:00:00.000Z', etag: '"1"', ...metadata },
  previewBlob: content
    ? new Blob([Uint8Array.from(content, (byte) => byte.charCodeAt(0))], { type: mime })
    : undefined,
});

const openTool = vi.fn<OpenTool>();

/**
 * Holds the open state as a real parent would; with a fixed `isOpen`, the tests that close the
 * dialog could not see it go.
 */
function Opened({ objectKey, tab }: { objectKey: string; tab?: string | undefined }) {
  const [isOpen, setOpen] = useState(true);
  return (
    <ItemPreviewModal
      isOpen={isOpen}
      onOpenChange={setOpen}
      bucketName="photos"
      items={[itemOfKey(objectKey, [])]}
      objectKey={objectKey}
      requestedAt={0}
      openTool={openTool}
      tab={tab}
    />
  );
}
const show = (objectKey: string, tab?: string) =>
  render(inWindow(<Opened objectKey={objectKey} tab={tab} />));

/** Answers the state that the object has with the archive, or says why that is unknown. */
const restoreState = vi.fn<() => RestoreState | string>();
/**
 * A string from `restoreState` becomes a failed reply with that text as its error, and an object
 * becomes a successful one. The storage class here is where the "GLACIER" expected by the restore
 * test comes from.
 */
const getRestoreStatus = async (object: ObjectAddress) => {
  const restore = restoreState();
  if (typeof restore === 'string') return { success: false as const, code: 'AccessDenied', error: restore };
  return { success: true as const, ...object, storageClass: 'GLACIER', restore };
};

// The default is an object outside the archive, so a test that has nothing to do with restoring
// need not mention it.
beforeEach(() => {
  previewObject.mockReset();
  restoreState.mockReset().mockReturnValue({ state: 'not-glacier', reason: 'It is in "STANDARD".' });
  answerApi({ previewObject, glacier: { getRestoreStatus } as Api['glacier'] });
});

/** A tenth of a second of silence. */
function silence(): string {
  // At the 8,000 samples a second given below, 800 samples last 0.1 seconds, which is the duration
  // the player is expected to report.
  const samples = 800;
  // Writes the lowest byte first, as WAV wants it: `number(8_000, 4)` gives the bytes 40 1f 00 00.
  const number = (value: number, bytes: number) =>
    String.fromCharCode(...Array.from({ length: bytes }, (_, index) => (value >> (8 * index)) & 0xff));
  // In order: uncompressed PCM, one channel, samples a second, bytes a second, bytes per sample
  // frame, and bits per sample. With one channel of 8 bits, the two rates are equal.
  const format =
    number(1, 2) + number(1, 2) + number(8_000, 4) + number(8_000, 4) + number(1, 2) + number(8, 2);
  // Samples of 8 bits are unsigned, so silence is the middle value 0x80 and not zero.
  const data = `data${number(samples, 4)}${'\x80'.repeat(samples)}`;
  // The length after "RIFF" counts what follows it: 4 bytes for "WAVE", 24 for the format chunk
  // and 8 for the head of the data make 36, and the samples bring it to 836.
  return `RIFF${number(36 + samples, 4)}WAVEfmt ${number(16, 4)}${format}${data}`;
}

/**
 * Leaves a trace in the page's title if it ever runs, which the end of the test looks for.
 */
const harm = "<script>document.title = 'harmed'</script>";

test('shows a drawing as an image and a page as text, and runs neither', async () => {
  const size = 'width="9" height="9"';
  const drawing = `<svg xmlns="http://www.w3.org/2000/svg" ${size} onload="document.title = 'harmed'">${harm}</svg>`;
  // The type is plain text and the extension is in capitals, yet the object has to be shown as an
  // image: here the name decides.
  previewObject.mockResolvedValue(preview('text/plain', drawing));
  const shown = await show('map.SVG');
  const image = dialog.getByRole('img', { name: 'map.SVG' });
  // An image element exists even when its file is broken; a natural width of 9 proves that the
  // drawing was decoded.
  await expect.poll(() => (image.element() as HTMLImageElement).naturalWidth).toBe(9);
  await expect.element(dialog).toHaveTextContent('Size2.00 KB');
  await expectAccessible(dialog.element());
  await shown.unmount();

  previewObject.mockResolvedValue(preview('text/html', harm));
  const shownPage = await show('page.html');
  await expect.element(dialog).toHaveTextContent(harm);
  await shownPage.unmount();

  // Each group draws the one before it twelve times, so the twelfth stands for 12 to the power of
  // 12, or about 8.9 trillion, copies of one small path. The file itself stays short, so its size
  // gives no warning.
  const groups = Array.from(
    { length: 12 },
    (_, level) => `<g id="g${level + 1}">${`<use href="#g${level}"/>`.repeat(12)}</g>`,
  );
  previewObject.mockResolvedValue(
    preview(
      'image/svg+xml',
      `<svg xmlns="http://www.w3.org/2000/svg"><path id="g0" d="M0 0h9v9"/>${groups.join('')}</svg>`,
    ),
  );
  await show('endless.svg');
  await expect.element(dialog).toHaveTextContent('This image cannot be shown here. Download it to open it.');
  // Checked last, so that it covers the handler and the script in the drawing as well as the
  // script in the page.
  expect(document.title).not.toBe('harmed');
});

test('plays a sound, and says so when it cannot', async () => {
  previewObject.mockResolvedValue(preview('audio/wav', silence()));
  const shown = await show('beep.wav');
  const player = () => dialog.element().querySelector('audio');
  // The duration is not a number until the browser has read the sound's head, hence the polling.
  await expect.poll(() => player()?.duration).toBeCloseTo(0.1);
  await shown.unmount();

  // These bytes are no video whatever their type says, so the player fails and the message has to
  // take its place.
  previewObject.mockResolvedValue(preview('video/mp4', 'no film'));
  await show('film.mp4');
  await expect.element(dialog).toHaveTextContent('This video cannot be shown here. Download it to open it.');
});

// The first three replies succeed without a blob, and the type decides what is said. The empty
// text differs from them by its size of 0, and the long one has content of which a part is shown.
test.each([
  ['film.mp4', preview('video/mp4'), 'This video is too large to preview inline.'],
  ['photo.jpg', preview('image/jpeg'), 'This image is too large to preview inline.'],
  ['report.pdf', preview('application/pdf'), 'This file type is not previewable.'],
  ['empty.txt', preview('text/plain', undefined, { size: 0 }), 'This object is empty.'],
  ['long.txt', preview('text/plain', 'a'.repeat(3_000)), '…(truncated)'],
])('says of %s what it does not show', async (key, reply, text) => {
  previewObject.mockResolvedValue(reply);
  await show(key);
  await expect.element(dialog).toHaveTextContent(text);
});

test('says why an object cannot be read, and tries again', async () => {
  previewObject.mockResolvedValueOnce({
    success: false,
    code: 'AccessDenied',
    error: 'No right to read it.',
  });
  await show('a.txt');
  await expect.element(page.getByRole('alert')).toHaveTextContent('No right to read it.');
  // No link can be made before the object has been read with success.
  await expect.element(button('Generate presigned URL')).toBeDisabled();
  previewObject.mockResolvedValue(preview('text/plain', 'Hello'));
  await button('Retry preview').click();
  await expect.element(dialog).toHaveTextContent('Hello');
  // One failed reading and one retry: the dialog does not repeat a refused request by itself.
  expect(previewObject).toHaveBeenCalledTimes(2);
});

test('shows an archived object once another client has restored it', async () => {
  // Just the intervals are faked, so minutes can pass at once while timeouts go on as usual.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  const pass = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1_000);
  previewObject.mockResolvedValue(preview('text/plain', undefined, { isArchived: true }));
  restoreState.mockReturnValue({ state: 'not-restored' });
  await show('a.txt');
  await expect.element(dialog).toHaveTextContent('Object is archived');
  await expect.element(dialog).toHaveTextContent('The content of an archived object can be read once');
  await expectAccessible(dialog.element());
  await button('Restore…').click();
  expect(openTool).toHaveBeenCalledExactlyOnceWith('object-restore', {
    bucketName: 'photos',
    items: [expect.objectContaining({ key: 'a.txt', storageClass: 'GLACIER' })],
  });

  // The new state is set before time passes, because the next question to the mock takes whatever
  // it answers at that moment.
  restoreState.mockReturnValue({ state: 'in-progress' });
  await pass(120);
  await expect.element(dialog).toHaveTextContent('Restoration in progress');

  // Content and state change together, as they would in the bucket: the restored state is what
  // makes the dialog read the object again.
  previewObject.mockResolvedValue(preview('text/plain', 'Hello'));
  restoreState.mockReturnValue({ state: 'restored', expiresAt: 'Wed, 21 Oct 2026 07:28:00 GMT' });
  await pass(30);
  await expect.element(dialog).toHaveTextContent('Hello');
  await expect.element(dialog).toHaveTextContent(/The restored copy is available until .*2026/);
  await pass(600);
  // The state was asked for at the opening, within the 120 seconds and within the 30, then not
  // once in the last 600, as a restored object needs no more watching. The content was read at the
  // opening and after the restore.
  expect([restoreState.mock.calls.length, previewObject.mock.calls.length]).toEqual([3, 2]);
});

test('asks again when the user comes back to the window, and nothing once the preview is closed', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  previewObject.mockResolvedValue(preview('text/plain', undefined, { isArchived: true }));
  restoreState.mockReturnValue({ state: 'not-restored' });
  await show('a.txt');
  await expect.element(dialog).toHaveTextContent('Object is archived');
  restoreState.mockReturnValue({ state: 'in-progress' });
  // This event is what TanStack Query takes as a sign that the user is back. No faked time has
  // passed, so an interval cannot be the cause of the new answer.
  window.dispatchEvent(new Event('visibilitychange'));
  await expect.element(dialog).toHaveTextContent('Restoration in progress');

  await button('Close').first().click();
  await expect.element(dialog).not.toBeInTheDocument();
  await vi.advanceTimersByTimeAsync(600_000);
  // The opening and the return make two; ten minutes after closing there is no third.
  expect(restoreState).toHaveBeenCalledTimes(2);
});

test('says so when nobody may know whether an archived object is restored', async () => {
  previewObject.mockResolvedValue(preview('text/plain', undefined, { isArchived: true }));
  restoreState.mockReturnValue('No right to read it.');
  await show('a.txt');
  // The heading and the reason are separate elements, whose texts join without a space.
  await expect.element(dialog).toHaveTextContent('Unable to check restore statusNo right to read it.');
  restoreState.mockReturnValue({ state: 'not-restored' });
  await button('Refresh restore status').click();
  await expect.element(dialog).toHaveTextContent('Object is archived');
});

const lifetime = page.getByLabelText('Local proxy lifetime in minutes');
const proxyAddress = page.getByLabelText('Local proxy URL');

/** Lets local object proxies start; answers what hears that one is to stop. */
function answerProxies() {
  review.mockResolvedValue(true);
  const localObjectProxyStop = vi.fn(async () => ({ success: true as const }));
  // Comes after the answers given before each test, and `previewObject` still has to work beside
  // these. The proxy expires 15 minutes from now, so it does not run out during a test.
  answerApi({
    localObjectProxyStart: async () => ({
      success: true,
      proxyId: 'p1',
      url: 'http://127.0.0.1:9/token/object',
      expiresAt: new Date(Date.now() + 900_000).toISOString(),
      allowCors: false,
      bindAddress: '127.0.0.1',
    }),
    localObjectProxyStop,
  });
  return localObjectProxyStop;
}

test('begins at the local object proxy when asked to, and stops that when it closes', async () => {
  const stop = answerProxies();
  const size = 'width="900" height="900"';
  previewObject.mockResolvedValue(
    preview('image/svg+xml', `<svg xmlns="http://www.w3.org/2000/svg" ${size}/>`),
  );
  await show('map.svg', 'proxy');
  await expect.element(lifetime).toHaveFocus();
  // The image gets its size later, and must not push the section away.
  await expect.poll(() => dialog.getByRole('img', { name: 'map.svg' }).element().clientHeight).toBe(256);
  await expect.element(lifetime).toBeInViewport({ ratio: 1 });

  // Enter in the lifetime field starts the proxy, without a way to its button.
  await userEvent.keyboard('{Enter}');
  await expect.element(proxyAddress).toBeVisible();
  await userEvent.keyboard('{Escape}');
  // Comparing the whole list of calls also shows that the proxy is stopped once and not twice.
  await expect.poll(() => stop.mock.calls).toEqual([[{ proxyId: 'p1', confirm: true }]]);
});

test('lets a film play on while a link is made, and when the object cannot be read again', async () => {
  const stop = answerProxies();
  // A film without a blob is too large to show inline, which leaves the proxy as the way to play
  // it.
  previewObject.mockResolvedValue(preview('video/mp4'));
  await show('film.mp4');
  await button('Start local proxy').click();
  await expect.element(button('Copy URL')).toHaveFocus();
  await button('Generate presigned URL').click();
  await expect.element(dialog).toHaveAccessibleName('Generate Presigned URL');
  // Set while the link dialog is open: the preview reads the object again when it returns, and
  // that reading is the one to fail.
  previewObject.mockResolvedValue({ success: false, error: 'The network is gone.' });
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByRole('alert')).toHaveTextContent('The network is gone.');
  await expect.element(proxyAddress).toBeVisible();
  await expect.element(dialog).toHaveFocus();
  // Neither the hidden preview nor the failed reading may end the proxy, since the film would
  // break off.
  expect(stop).not.toHaveBeenCalled();
});

test('makes way for the dialog that makes a link, and comes back', async () => {
  previewObject.mockResolvedValue(preview('text/plain', 'Hello'));
  await show('a.txt');
  await expect.element(dialog).toHaveTextContent('Hello');
  await button('Generate presigned URL').click();
  await expect.element(dialog).toHaveAccessibleName('Generate Presigned URL');
  await userEvent.keyboard('{Escape}');
  // Both dialogs have the same role, so the accessible name tells which of them is open.
  await expect.element(dialog).toHaveAccessibleName('Preview');
  // What the dialog shows may have changed meanwhile.
  await expect.poll(() => previewObject.mock.calls.length).toBe(2);
  await userEvent.keyboard('{Escape}');
  await expect.element(dialog).not.toBeInTheDocument();
});

test('offers no links on a connection whose provider has none', async () => {
  // The store is shared by the tests of this page, so the endpoint is taken back at the end.
  credentialsStore.setState({ endpointUrl: 'https://objects.example.test' });
  const capabilities = { presignedUrls: { status: 'unsupported' } };
  const analysis = { success: true, profile: { label: 'Example', capabilities } };
  answerApi({ compatibleEndpointAnalyze: async () => analysis as EndpointAnalysis });
  previewObject.mockResolvedValue(preview('text/plain', 'Hello'));
  await show('a.txt');
  const link = page.getByRole('button', { name: 'Generate presigned URL (Not supported by Example.)' });
  await expect.element(link).toHaveAttribute('aria-disabled', 'true');
  // `aria-disabled` does not keep a click from the button, unlike `disabled`. The click is sent
  // directly, and the button has to ignore it: the preview stays.
  (link.element() as HTMLElement).click();
  await expect.element(dialog).toHaveAccessibleName('Preview');
  credentialsStore.getState().resetCredentials();
});
