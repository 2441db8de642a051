/*
 * Runs the tab and the card in a browser against a fake api that holds one bucket's settings in a
 * variable. Reads return that variable and successful saves overwrite it, so whatever the page
 * shows after saving can come from a fresh read. One test follows a save that succeeds, the other
 * a save that S3 refuses and the user then discards.
 */
import type { PublicAccessBlock } from '@corvane/bridge/permissions/publicAccessBlock.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, expectAccessible, inWindow, unsavedEdits } from '../../testing/index.ts';
import { accessEditsStore } from '../../window/index.ts';
import { PublicAccessBlockPanel } from './PublicAccessBlockPanel.tsx';
import { PublicAccessTab } from './PublicAccessTab.tsx';

const tab = <PublicAccessTab bucketName="photos" onClose={vi.fn()} />;
const card = <PublicAccessBlockPanel bucketName="photos" openFullEditor={vi.fn()} />;

const button = (name: string) => page.getByRole('button', { name, exact: true });
const allOn = {
  BlockPublicAcls: true,
  IgnorePublicAcls: true,
  BlockPublicPolicy: true,
  RestrictPublicBuckets: true,
};

/**
 * What the fake S3 holds at the moment. The read handler looks at it on each call, so it sees
 * later saves.
 */
let config: PublicAccessBlock | null;
const putPublicAccessBlock = vi.fn<typeof api.putPublicAccessBlock>();

beforeEach(() => {
  // The store outlives a single test, so edits left by one would show up in the next.
  accessEditsStore.setState({ edits: [] });
  // One flag is missing rather than false, to check that a missing flag is shown and compared as
  // off.
  config = { ...allOn, RestrictPublicBuckets: undefined };
  putPublicAccessBlock.mockReset().mockImplementation(async (change) => {
    config = change.config;
    return { success: true };
  });
  answerApi({ getPublicAccessBlock: async () => ({ success: true, config }), putPublicAccessBlock });
});

test('the tab saves all four boxes, with what the user had seen', async () => {
  await render(inWindow(tab));
  const restrict = page.getByRole('checkbox', { name: 'any public bucket policies' });
  await expect.element(restrict).not.toBeChecked();
  await restrict.click();
  await page.getByRole('checkbox', { name: 'new access control lists' }).click();
  await expectAccessible();
  await button('Save Changes').click();
  await expect.element(page.getByText('Public access settings updated.')).toBeVisible();
  // Only two boxes were clicked, yet all four flags are sent. In seen, the missing flag has become
  // false, since the settings are normalised before they are compared.
  expect(putPublicAccessBlock).toHaveBeenCalledExactlyOnceWith({
    bucketName: 'photos',
    config: { ...allOn, BlockPublicAcls: false },
    seen: { ...allOn, RestrictPublicBuckets: false },
  });
  await expect.element(restrict).toBeChecked();
  expect(unsavedEdits()).toEqual([]);
});

test('the card tells how the switches stand, and keeps them when S3 refuses', async () => {
  await render(inWindow(card));
  const restrict = page.getByRole('switch', { name: 'Restrict public buckets' });
  await expect.element(page.getByText('Some public access vectors are not blocked.')).toBeVisible();
  await expect.element(button('Save')).toBeDisabled();
  await restrict.click();
  // Nothing is saved yet; the notice goes by the edited switches.
  await expect.element(page.getByText('All public access is blocked.')).toBeVisible();
  await expectAccessible();

  const error = 'kim is not authorized to perform: s3:PutBucketPublicAccessBlock';
  // Refuses just one call, and leaves the stored settings as they were.
  putPublicAccessBlock.mockResolvedValueOnce({ success: false, code: 'AccessDenied', error });
  await button('Save').click();
  // Searching within the group makes sure that the message stands in the card itself, not merely
  // somewhere on the page.
  const problem = page.getByRole('group').getByText(error);
  await expect.element(problem).toBeVisible();
  await expect.element(restrict).toBeChecked();
  // Discarding must undo the switch and also remove the message of the failed save.
  await button('Discard changes').click();
  await expect.element(restrict).not.toBeChecked();
  await expect.element(problem).not.toBeInTheDocument();
});
