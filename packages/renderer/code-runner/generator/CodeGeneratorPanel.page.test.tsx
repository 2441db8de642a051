/*
 * Runs the panel in a real browser, with the application's API replaced by mocks, and checks what
 * is shown and what is sent to execute. The stores and mocks are shared by all tests, so
 * beforeEach puts them back to a known state. show() then renders the panel for the bucket
 * "photos", with the selection a test asks for.
 */
import type { CodeReply } from '@corvane/bridge/code-runner/requests.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { credentialsStore, regionStore } from '../../connections/index.ts';
import { answerApi, choose, expectAccessible, inWindow } from '../../testing/index.ts';
import { CodeGeneratorPanel } from './CodeGeneratorPanel.tsx';
import { codeRunsStore } from './codeRunsStore.ts';

const execute = vi.fn<typeof api.executeCode>();
const list = vi.fn<typeof api.listObjectsForBucket>();
/**
 * Locators search when they are used, not when they are made, so they can stand here before
 * anything is rendered and still work after a second render.
 */
const dialog = page.getByRole('dialog', { name: 'Generate S3 Code' });
const code = page.getByRole('textbox', { name: 'Code' });
const printed = page.getByRole('region', { name: 'Terminal Output' });
const press = (name: string) => page.getByRole('button', { name, exact: true }).click();

/**
 * The subject is spread last, so that it replaces the defaults above it.
 */
const show = (subject: { objectKey?: string; currentPath?: string; tab?: string } = {}) =>
  render(
    inWindow(
      <CodeGeneratorPanel
        isOpen
        onOpenChange={() => {}}
        bucketName="photos"
        currentPath=""
        items={[]}
        objectKey=""
        size={undefined}
        tab={undefined}
        requestedAt={0}
        openTool={() => {}}
        onGone={() => {}}
        clearSelection={() => {}}
        {...subject}
      />,
    ),
  );

beforeEach(() => {
  // mockReset also drops answers left over from an earlier test, after which the usual success is
  // set again.
  execute.mockReset().mockResolvedValue({ success: true, output: 'Found 2 objects.', executionTime: 12 });
  const file = (key: string) => ({ key, size: 1, isFolder: false });
  // One folder and two files, so that a test can tell whether folders are left out of the choice.
  list.mockReset().mockResolvedValue({
    success: true,
    objects: [{ key: '2026/may/', size: 0, isFolder: true }, file('2026/a.jpg'), file('2026/b.jpg')],
  } as never);
  answerApi({
    executeCode: execute,
    listObjectsForBucket: list,
    // Differs from the Region in regionStore below, so that the generated code shows which of the
    // two was used.
    getBucketRegion: async () => ({ success: true, region: 'eu-north-1' }),
    getBucketWebsite: async () =>
      ({ success: true, websiteUrl: 'http://photos.example', config: {} }) as never,
  });
  regionStore.setState({ region: 'eu-west-1' });
  // The missing endpoint stands for AWS itself, and undoes what the last test sets.
  credentialsStore.setState({ profileName: 'work', endpointUrl: undefined });
  codeRunsStore.getState().clear();
});

test('writes programs about the chosen object, in the Region of its bucket', async () => {
  await show({ objectKey: '2026/a.jpg', currentPath: '2026/' });
  await expect.element(code).toHaveTextContent("new S3Client({ region: 'eu-north-1' })");
  await choose('Language', 'Python');
  await expect.element(code).toHaveTextContent("get_object('photos', '2026/a.jpg', './downloaded-file')");
  await page.getByRole('combobox', { name: 'Target Object' }).click();
  // Folders are none.
  expect(page.getByRole('option').elements()).toHaveLength(2);
  await page.getByRole('option', { name: '2026/b.jpg' }).click();
  await expect.element(code).toHaveTextContent("get_object('photos', '2026/b.jpg', './downloaded-file')");
  // What a program writes takes the place of nothing.
  await choose('Operation', 'Put/Upload Object');
  // The ending varies, so only its form is checked: eight word characters, in the folder of the
  // chosen object.
  await expect.element(code).toHaveTextContent(/put_object\('photos', '2026\/file-to-upload-\w{8}', '/);
  await choose('Operation', 'Copy Object');
  // The ending goes before the extension, so that the copy of b.jpg is still a .jpg.
  await expect
    .element(code)
    .toHaveTextContent(/copy_object\('photos', '2026\/b.jpg', 'photos', '2026\/b-copy-\w{8}.jpg'\)/);
  await expectAccessible();
  // Goes back to the language that the following tests expect without choosing it.
  await choose('Language', 'JavaScript');
});

test('runs what the user has made of a program, and goes back to it', async () => {
  await show({ currentPath: '2026/' });
  await expect.element(code).toHaveTextContent("listBucketObjects('photos', '2026/')");
  await code.fill('console.log(1)');
  await press('Execute');
  await expect.element(printed).toHaveTextContent(/node script.js.*Found 2 objects/);
  await expect.element(page.getByText('Done in 12ms')).toBeVisible();
  // Comparing the whole list of calls also proves that there was just one. JavaScript is not
  // compiled, hence the shorter time limit.
  expect(execute.mock.calls).toEqual([
    [{ code: 'console.log(1)', language: 'javascript', timeout: 300_000 }],
  ]);
  await press('Reset');
  await expect.element(code).toHaveTextContent("listBucketObjects('photos', '2026/')");
  await expect.element(printed).not.toBeInTheDocument();
});

test('keeps an answer that comes when it is closed, until the sign-in changes', async () => {
  // Lets the test decide when the answer arrives, which here is after the panel has gone.
  const answer = Promise.withResolvers<CodeReply>();
  // Holds for the first run only; the later one gets the usual answer from beforeEach.
  execute.mockReturnValueOnce(answer.promise);
  const { unmount } = await show();
  await expect.element(code).toHaveTextContent("listBucketObjects('photos')");
  await press('Execute');
  await expect.element(printed).toHaveTextContent('Running code...');
  await expect.element(page.getByRole('button', { name: 'Executing…' })).toBeDisabled();
  await unmount();
  // Must come between unmount and the second show(), so that only the store can have received the
  // answer.
  answer.resolve({ success: false, output: 'begun', error: 'Code execution canceled by the user' });
  await show();
  await expect.element(printed).toHaveTextContent(/begun\s*Code execution canceled by the user/);
  await press('Maximize');
  await expect.element(code).not.toBeInTheDocument();
  await press('Minimize');
  await press('Clear Output');
  await expect.element(printed).not.toHaveTextContent('begun');

  // Starts a run past the Execute button: the open panel has to show it just from the change in
  // the store.
  await codeRunsStore.getState().run({ code: '1', language: 'javascript' });
  await expect.element(printed).toHaveTextContent('Found 2 objects');
  credentialsStore.setState({ profileName: 'private' });
  await expect.element(printed).not.toHaveTextContent('Found 2 objects');
});

test('shows how to set up the SDK, and changes its size by its corner', async () => {
  await show({ tab: 'setup' });
  await expect.element(page.getByText('# Javascript/Typescript Setup')).toBeVisible();
  await expect.element(page.getByText('http://photos.example')).not.toBeInTheDocument();
  const grip = page.getByTitle('Drag to resize').element();
  const sizeOf = () => dialog.element().getBoundingClientRect();
  const { width, height, right, bottom } = sizeOf();
  // Distances count leftwards and upwards from a point 5 pixels inside the lower right corner, so
  // positive numbers make the dialog smaller.
  const move = (type: string, x: number, y: number) =>
    grip.dispatchEvent(
      new PointerEvent(type, { bubbles: true, clientX: right - 5 - x, clientY: bottom - 5 - y }),
    );
  // The events are made by hand and belong to no active pointer, for which the browser's own
  // method would throw.
  vi.spyOn(grip, 'setPointerCapture').mockImplementation(() => {});
  move('pointerdown', 0, 0);
  move('pointermove', 100, 50);
  move('pointerup', 100, 50);
  // Its corner follows the pointer.
  await expect.poll(() => [sizeOf().width, sizeOf().right]).toEqual([width - 200, right - 100]);
  // The dialog shrinks on both sides at once: 50 pixels up at the corner take 100 off the height,
  // as 100 to the left take 200 off the width. One reading is enough, since the poll above has
  // waited for the new size.
  expect(sizeOf().height).toBe(height - 100);
});

test('says on a server of another kind that it needs AWS', async () => {
  credentialsStore.setState({ endpointUrl: 'https://storage.example' });
  await show();
  await expect.element(page.getByText('The code generator needs AWS')).toBeVisible();
  await userEvent.keyboard('{Escape}');
  // Checked after the notice has appeared and Escape was pressed, so a listing asked for in the
  // meantime would be noticed.
  expect(list).not.toHaveBeenCalled();
});
