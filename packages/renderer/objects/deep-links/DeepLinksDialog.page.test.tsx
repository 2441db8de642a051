/*
 * Checks the link panel in a real browser page, first inside its dialog and then on its own.
 * Through the dialog, the profile and region come from the connection stores; alone, the panel
 * gets only a bucket and a prefix, and rerendering it shows how typed text gives way to new props.
 * The api is mocked, so the tests decide whether a copy succeeds.
 */
import type { Api } from '@corvane/bridge/api.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { credentialsStore, regionStore } from '../../connections/index.ts';
import { answerApi, expectAccessible, inWindow } from '../../testing/index.ts';
import { DeepLinkPanel } from './DeepLinkPanel.tsx';
import { DeepLinksDialog } from './DeepLinksDialog.tsx';

const copyCorvaneDeepLink = vi.fn<Api['copyCorvaneDeepLink']>();
const link = page.getByLabelText('Corvane deep link');
const prefix = page.getByLabelText('Deep link prefix');
const button = page.getByRole('button', { name: 'Copy deep link' });
/**
 * The part that the expected links share; each test adds its own query to it.
 */
const address = 'ondrith-corvane://bucket/photos';

// Clears earlier calls, makes copying succeed by default and sets the stores to a known
// connection, as a test may change the region.
beforeEach(() => {
  copyCorvaneDeepLink.mockReset().mockResolvedValue();
  answerApi({ copyCorvaneDeepLink });
  credentialsStore.setState({ profileName: 'Ana' });
  regionStore.setState({ region: 'eu-west-1' });
});

test('the shown folder has a link, which is copied as it stands', async () => {
  await render(
    inWindow(<DeepLinksDialog isOpen onOpenChange={() => {}} bucketName="photos" currentPath="a b/" />),
  );
  // The query is form-encoded: the space in "a b/" becomes "+" and the slash "%2F".
  const text = `${address}?prefix=a+b%2F&profile=Ana&region=eu-west-1`;
  await expect.element(link).toHaveValue(text);
  await expectAccessible();
  await button.click();
  await expect.element(page.getByRole('button', { name: 'Copied' })).toBeVisible();
  expect(copyCorvaneDeepLink).toHaveBeenCalledExactlyOnceWith(text);

  // An emptied prefix is a choice of its own: its parameter disappears, and the shown folder's "a
  // b/" does not come back.
  await prefix.fill('');
  await expect.element(link).toHaveValue(`${address}?profile=Ana&region=eu-west-1`);
  const refusal = page.getByText('Could not copy the link. Select the link below and copy it manually.');
  // The first way to fail: the call resolves, but with a reply that says no. It holds for one
  // click only.
  copyCorvaneDeepLink.mockResolvedValueOnce({
    success: false,
    allowed: false,
    code: 'READ_ONLY_PROFILE',
    error: '',
  });
  await button.click();
  await expect.element(refusal).toBeVisible();
  // A different link mounts its field anew, which removes the old refusal. The next one must
  // therefore come from the next click.
  await prefix.fill('b/');
  await expect.element(refusal).not.toBeInTheDocument();
  // The second way to fail: the call itself rejects, and the user is told the same.
  copyCorvaneDeepLink.mockRejectedValueOnce(new Error('Invalid Corvane link'));
  await button.click();
  await expect.element(refusal).toBeVisible();
});

test('a link leaves out a Region that only a compatible server has', async () => {
  // Not a region that a link can carry, so the panel drops it and shows its fallback text instead.
  regionStore.setState({ region: 'garage' });
  await render(
    inWindow(<DeepLinksDialog isOpen onOpenChange={() => {}} bucketName="photos" currentPath="" />),
  );
  await expect.element(link).toHaveValue(`${address}?profile=Ana`);
  await expect.element(page.getByText('Region: Current region')).toBeVisible();
});

test('what no link can have is said, and what another folder brings takes the place of what was typed', async () => {
  const typed: string[] = [];
  // Without profile and region the expected links hold at most a prefix.
  const panel = (bucket: string, folder = '') => (
    <DeepLinkPanel bucket={bucket} prefix={folder} onPrefixChange={(text) => typed.push(text)} />
  );
  // The later rerenders keep this same panel mounted, so its state lives on between the steps.
  const { rerender } = await render(panel(''));
  const alert = page.getByRole('alert');
  await expect.element(alert).toHaveTextContent('Select a bucket before copying a deep link');
  await expect.element(link).toHaveValue('');
  await expect.element(button).toBeDisabled();
  // Differs from the valid name below only in its capital letter.
  await rerender(panel('Photos'));
  await expect.element(alert).toHaveTextContent('Deep link contains an invalid bucket name');
  await rerender(panel('photos'));
  await expect.element(link).toHaveValue(address);
  await prefix.fill('/');
  await expect.element(alert).toHaveTextContent('Deep link contains an invalid prefix');
  // Only typing is reported; the changes of bucket before it were not.
  expect(typed).toEqual(['/']);
  // The typed "/" belonged to "photos" with an empty prefix. The new prefix makes another place,
  // so "c/" wins and the fault goes away.
  await rerender(panel('photos', 'c/'));
  await expect.element(link).toHaveValue(`${address}?prefix=c%2F`);
  await expect.element(alert).not.toBeInTheDocument();
});
