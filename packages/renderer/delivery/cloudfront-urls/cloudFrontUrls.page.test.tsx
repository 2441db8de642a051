/*
 * Renders the Inspector's section and the copy entry of the row menu side by side, over a mocked
 * main process. Both read the same bucket routes, so the tests can compare what they show and
 * count how often the routes were asked for. Inspected hands out its state setter as inspect,
 * which changes the object from within a test and works only after rendering.
 */
import type { Api } from '@corvane/bridge/api.ts';
import type { BucketRoute } from '@corvane/bridge/delivery/bucketRoutes.ts';
import { useIsFetching } from '@tanstack/react-query';
import { useState } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { credentialsStore } from '../../connections/index.ts';
import { answerApi, expectAccessible, inWindow } from '../../testing/index.ts';
import type { ToolSubject } from '../../window/index.ts';
import { copyCloudFrontUrl } from './copyCloudFrontUrl.tool.ts';
import { InspectorCloudFrontUrls } from './InspectorCloudFrontUrls.tsx';

/**
 * The origin's folder is /media, so media/a b.png is served as /a%20b.png, while other.png lies
 * outside it and has no address.
 */
const route = (more: Partial<BucketRoute>): BucketRoute => ({
  distributionId: 'E1',
  domainName: 'd1.cloudfront.net',
  aliases: [],
  enabled: true,
  originId: 'files',
  originPath: '/media',
  originKind: 'rest',
  behaviors: [],
  defaultTargetsOrigin: true,
  ...more,
});
const main = {
  cloudFrontListBucketRoutes: vi.fn<Api['cloudFrontListBucketRoutes']>(),
  writeClipboardText: vi.fn<Api['writeClipboardText']>(),
  openExternalLink: vi.fn<Api['openExternalLink']>(),
};
beforeEach(() => {
  // A reset drops the answers along with the recorded calls, so the answer for opening links is
  // set again after it, and each test must give its own routes.
  for (const mock of Object.values(main)) mock.mockReset();
  main.openExternalLink.mockResolvedValue({ success: true });
  answerApi({
    ...main,
    compatibleEndpointAnalyze: async () => ({ success: false, error: '' }),
  });
  // The endpoint is cleared because the last test leaves one set.
  credentialsStore.setState({ profileName: 'work', endpointUrl: undefined });
});

/** The row menu's entry beside the Inspector's section. */
function Both({ objectKey }: { objectKey: string }) {
  const subject = {
    bucketName: 'photos',
    currentPath: '',
    items: [{ key: objectKey }],
  } as unknown as ToolSubject;
  // Both members are hooks and must run on every render in the same order, so the button is
  // disabled when there is no offer, not left out along with its hooks.
  const isOffered = copyCloudFrontUrl.useOffer!(subject) !== undefined;
  const copy = copyCloudFrontUrl.useAction!('photos');
  return (
    <>
      <output>{useIsFetching() ? 'Reading' : `Has read for ${objectKey}`}</output>
      <InspectorCloudFrontUrls bucketName="photos" objectKey={objectKey} />
      <button type="button" disabled={!isOffered} onClick={() => copy(subject)}>
        Copy first
      </button>
    </>
  );
}

let inspect: (objectKey: string) => void;
function Inspected() {
  const [objectKey, setKey] = useState('media/a b.png');
  inspect = setKey;
  // The key makes React mount everything anew for another object. That matters as useOffer keeps
  // what it knew at its first render: only a new mount can enable the entry after the routes have
  // arrived.
  return <Both key={objectKey} objectKey={objectKey} />;
}
const copyFirst = page.getByRole('button', { name: 'Copy first' });

test('lists the addresses of an object, each to copy and to open, and asks once for a bucket', async () => {
  const routes = [
    route({ distributionId: 'E0', domainName: 'd0.cloudfront.net', enabled: false }),
    route({ aliases: ['cdn.example.com'] }),
  ];
  main.cloudFrontListBucketRoutes.mockResolvedValue({ success: true, routes });
  await render(inWindow(<Inspected />));
  const list = page.getByRole('list', { name: 'CloudFront URLs for this object' });
  await expect.element(list).toBeVisible();
  // The text of a row runs together: URL, distribution id, then badges. E0 was answered first but
  // comes last, since addresses of enabled distributions are sorted ahead.
  expect([...list.element().children].map(({ textContent }) => textContent)).toEqual([
    'https://cdn.example.com/a%20b.pngE1alias',
    'https://d1.cloudfront.net/a%20b.pngE1',
    'https://d0.cloudfront.net/a%20b.pngE0disabled',
  ]);
  await expectAccessible();
  await page.getByRole('button', { name: 'Copy https://d1.cloudfront.net/a%20b.png' }).click();
  expect(main.writeClipboardText).toHaveBeenLastCalledWith('https://d1.cloudfront.net/a%20b.png');
  await page.getByRole('button', { name: 'Open https://cdn.example.com/a%20b.png' }).click();
  expect(main.openExternalLink).toHaveBeenCalledExactlyOnceWith('https://cdn.example.com/a%20b.png');
  // The menu was open before the answer came.
  await expect.element(copyFirst).toBeDisabled();
  // By now the routes are cached, so the new mount offers the entry at once. The key has three
  // addresses: the first is copied and the message counts 2 more.
  inspect('media/b.png');
  await copyFirst.click();
  await expect
    .element(page.getByText('https://cdn.example.com/b.png (2 more in the Inspector)'))
    .toBeVisible();

  // The bucket still has routes, so the entry stays enabled although this key has no address; the
  // action then answers with a toast instead of copying.
  inspect('other.png');
  await expect.element(page.getByText('no distribution routes this key to it')).toBeVisible();
  await copyFirst.click();
  await expect.element(page.getByText('No CloudFront URL')).toBeVisible();
  expect(main.cloudFrontListBucketRoutes).toHaveBeenCalledOnce();
});

test('where nothing is served or may be known, nothing shows, and a compatible server is not asked', async () => {
  main.cloudFrontListBucketRoutes.mockResolvedValue({
    success: false,
    error: 'Denied',
    code: 'AccessDenied',
  });
  await render(inWindow(<Inspected />));
  await expect.element(page.getByText('Has read for media/a b.png')).toBeVisible();
  inspect('b');
  await expect.element(page.getByText('Has read for b')).toBeVisible();
  credentialsStore.setState({ endpointUrl: 'http://localhost:9000' });
  inspect('c');
  await expect.element(page.getByText('Has read for c')).toBeVisible();
  await expect.element(copyFirst).toBeDisabled();
  expect(page.getByRole('heading').query()).toBeNull();
  // The single call is the refused one for the first object. Mounting for b does not retry it,
  // because the read sets retryOnMount to false, and with an endpoint set the read is not enabled.
  expect(main.cloudFrontListBucketRoutes).toHaveBeenCalledOnce();
});
