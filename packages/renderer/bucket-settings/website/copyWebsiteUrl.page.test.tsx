/*
 * Checks the tool that copies a website's address, in a button that stands for its menu entry. Its
 * text tells whether the tool is offered; a click runs the action in either case. The mocked
 * website reply decides both.
 */
import type { Api } from '@corvane/bridge/api.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { credentialsStore } from '../../connections/index.ts';
import { answerApi, inWindow } from '../../testing/index.ts';
import { copyWebsiteUrl } from './copyWebsiteUrl.tool.ts';

const getBucketWebsite = vi.fn<Api['getBucketWebsite']>();
const writeClipboardText = vi.fn<Api['writeClipboardText']>();
beforeEach(() => {
  getBucketWebsite.mockReset();
  answerApi({ getBucketWebsite, writeClipboardText });
  credentialsStore.setState({ profileName: 'work' });
});

/** The menu's entry, which the command palette always has. */
function Entry() {
  // `useOffer` and `useAction` are hooks, so they have to run inside a component.
  const subject = { bucketName: 'shop', currentPath: '', items: [] };
  const offer = copyWebsiteUrl.useOffer!(subject);
  const copy = copyWebsiteUrl.useAction!('shop');
  return (
    <button type="button" onClick={() => copy(subject)}>
      {offer ? 'Offered' : 'Left out'}
    </button>
  );
}

test('offers and copies the address of a website', async () => {
  const websiteUrl = 'http://shop.s3-website.eu-central-1.amazonaws.com';
  getBucketWebsite.mockResolvedValue({ success: true, config: {}, websiteUrl });
  await render(inWindow(<Entry />));
  await page.getByText('Offered').click();
  await expect.element(page.getByText('Website URL copied')).toBeVisible();
  expect(writeClipboardText).toHaveBeenCalledExactlyOnceWith(websiteUrl);
});

// The first code is taken for a bucket without a website, so the action gives its own explanation.
// Any other failure shows the message of the reply, here "Not for you".
test.each([
  ['NoSuchWebsiteConfiguration', 'Static website hosting is not enabled for this bucket.'],
  ['AccessDenied', 'Not for you'],
])('tells why there is none to copy: %s', async (code, reason) => {
  getBucketWebsite.mockResolvedValue({ success: false, error: 'Not for you', code });
  await render(inWindow(<Entry />));
  // Clicks although the tool is not offered: the action must explain itself there too.
  await page.getByText('Left out').click();
  await expect.element(page.getByText(reason)).toBeVisible();
});
