/*
 * Opens the developer tools dialog in a browser page and checks the list of tools, the hint on
 * servers other than AWS and the address builder. Region and endpoint come from two shared stores,
 * which have to be set before the dialog is rendered or the addresses are built. The last test
 * needs no page: it calls uriFormats directly and compares the values in order.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { credentialsStore, regionStore } from '../connections/index.ts';
import { answerApi, expectAccessible, inWindow } from '../testing/index.ts';
import type { OpenTool } from '../window/index.ts';
import { DeveloperToolsDialog } from './DeveloperToolsDialog.tsx';
import { uriFormats } from './uri-builder/uriFormats.ts';

const dialog = page.getByRole('dialog');
const openTool = vi.fn<OpenTool>();
/**
 * Without a tab the dialog offers the list of tools; with one it opens that tool at once.
 */
const show = (tab?: string) =>
  render(
    inWindow(
      <DeveloperToolsDialog
        isOpen
        onOpenChange={() => {}}
        bucketName="photos"
        currentPath="2026/"
        items={[]}
        objectKey=""
        size={undefined}
        tab={tab}
        requestedAt={0}
        openTool={openTool}
        onGone={() => {}}
        clearSelection={() => {}}
      />,
    ),
  );

// The stores outlive a test, so an endpoint set by one would otherwise change the addresses that
// the next one expects.
beforeEach(() => {
  regionStore.setState({ region: 'eu-west-1' });
  credentialsStore.setState({ endpointUrl: undefined, forcePathStyle: undefined });
});

test('offers the tools', async () => {
  await show();
  await expect.element(dialog).toHaveAccessibleName('Modern Dev Tools — photos');
  await expectAccessible(dialog.element());
  await page.getByRole('button', { name: 'URI Builder' }).click();
  expect(openTool).toHaveBeenCalledExactlyOnceWith('developer-tool', {
    bucketName: 'photos',
    currentPath: '2026/',
    tab: 'uri',
  });
});

test('says on other servers which tool needs AWS', async () => {
  credentialsStore.setState({ endpointUrl: 'https://s3.example.com' });
  await show();
  await expect.element(page.getByRole('button', { name: 'Lambda Builder' })).toHaveTextContent('Needs AWS');
});

test('writes and copies the addresses of what is typed', async () => {
  const writeClipboardText = vi.fn(async () => {});
  answerApi({ writeClipboardText });
  await show('uri');
  await expect.element(page.getByLabelText('Object Key')).toHaveFocus();
  await expect.element(dialog).toHaveTextContent('https://s3.eu-west-1.amazonaws.com/photos');
  // Typed without a click into a field, so the text lands in Object Key just because the dialog
  // has put the focus there.
  await userEvent.keyboard('a b.txt');
  await page.getByRole('button', { name: 'Copy HTTPS (virtual-hosted)' }).click();
  // Polled, since the click can return before the text is written.
  await expect
    .poll(() => writeClipboardText.mock.calls)
    .toEqual([['https://photos.s3.eu-west-1.amazonaws.com/a%20b.txt']]);
  await expectAccessible(dialog.element());
  await page.getByLabelText('Bucket Name').fill('');
  await expect.element(dialog).not.toHaveTextContent('Generated Formats');
});

const key = 'folder/my file+1.txt';
const encoded = 'folder/my%20file%2B1.txt';
// The region is trimmed and put in lower case, so " CN-North-1 " gives the partition aws-cn and
// the domain amazonaws.com.cn. An empty region counts as us-east-1. With an endpoint of its own,
// even cn-north-1 gives arn:aws, and the slash at the end of the endpoint is not doubled.
test.each<
  [region: string, endpointUrl: string | undefined, bucketName: string, key: string, values: string[]]
>([
  [
    ' CN-North-1 ',
    undefined,
    'my.photos',
    key,
    [
      `s3://my.photos/${key}`,
      `arn:aws-cn:s3:::my.photos/${key}`,
      `https://s3.cn-north-1.amazonaws.com.cn/my.photos/${encoded}`,
      `https://my.photos.s3.cn-north-1.amazonaws.com.cn/${encoded}`,
    ],
  ],
  [
    '',
    undefined,
    'photos',
    '',
    [
      's3://photos',
      'arn:aws:s3:::photos',
      'https://s3.us-east-1.amazonaws.com/photos',
      'https://photos.s3.us-east-1.amazonaws.com',
    ],
  ],
  [
    'cn-north-1',
    'https://nas.test:9000/',
    'photos',
    'a',
    [
      's3://photos/a',
      'arn:aws:s3:::photos/a',
      'https://nas.test:9000/photos/a',
      'https://photos.nas.test:9000/a',
    ],
  ],
  // An address that is a number can have nothing before it.
  [
    '',
    'http://127.0.0.1:9000',
    'photos',
    '',
    ['s3://photos', 'arn:aws:s3:::photos', 'http://127.0.0.1:9000/photos'],
  ],
])('in "%s" at %s: the addresses of "%s" and "%s"', (region, endpointUrl, bucketName, key, values) => {
  credentialsStore.setState({ endpointUrl });
  expect(uriFormats({ bucketName, key }, region).map(({ value }) => value)).toEqual(values);
});
