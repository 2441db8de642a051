/*
 * Drives the full tab and the small card in a browser against a fake API that keeps the bucket's
 * grants in a variable. Saving changes that variable, so a later reading shows what was saved. The
 * tests cover the editing of grants, the change between modes, the question before broad access,
 * and a failed reading. The variable, the mocks and the store of edits are shared, and are set
 * anew before each test.
 */
import {
  type AclGrant,
  type AclGrantee,
  logDeliveryGroup,
  publicGroups,
} from '@corvane/bridge/permissions/acl.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, choose, expectAccessible, inWindow } from '../../testing/index.ts';
import { accessEditsStore } from '../../window/index.ts';
import { AclPanel } from './AclPanel.tsx';
import { AclTab } from './AclTab.tsx';

/**
 * Exact, because "Add" would otherwise also match "Add Grant".
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const question = page.getByRole('dialog', { name: 'Allow broad bucket access?' });

const grant = (permission: string, grantee: AclGrantee): AclGrant => ({ grantee, permission });
const owner = { id: '75aa57f0', displayName: 'webfile' };
/**
 * Has no display name, so its row and its button go by the ID.
 */
const owners = grant('FULL_CONTROL', { type: 'CanonicalUser', id: owner.id });
const partners = grant('READ', { type: 'CanonicalUser', id: '79a59df9' });
const everybodys = grant('READ_ACP', { type: 'Group', uri: publicGroups.all });
const logs = grant('WRITE', { type: 'Group', uri: logDeliveryGroup });

/**
 * What the bucket has now. A test that needs other grants must set them before it renders.
 */
let grants: AclGrant[];
const putBucketAcl = vi.fn<typeof api.putBucketAcl>();
const openFullEditor = vi.fn();
const props = { onClose() {}, openTool() {}, showTab() {} };
const tab = () => render(inWindow(<AclTab bucketName="photos" {...props} />));
const card = () => render(inWindow(<AclPanel bucketName="photos" openFullEditor={openFullEditor} />));

beforeEach(() => {
  // Unsaved edits live in a store outside the components and would otherwise reach into the next
  // test.
  accessEditsStore.setState({ edits: [] });
  grants = [owners];
  // Behaves like a small bucket: a list of grants is kept as it is, 'private' becomes the owner's
  // grant alone, and any other canned ACL adds one for everybody. The reset also drops calls and
  // single answers left from the test before.
  putBucketAcl.mockReset().mockImplementation(async ({ acl }) => {
    if ('grants' in acl) grants = [...acl.grants];
    else grants = acl.cannedAcl === 'private' ? [owners] : [owners, everybodys];
    return { success: true };
  });
  answerApi({
    // With this ownership ACLs have an effect, so the editor is shown and not the reason why there
    // is none.
    getBucketOwnershipControls: async () => ({ success: true, ownership: 'ObjectWriter' }),
    getBucketAcl: async () => ({ success: true, acl: { owner, grants } }),
    putBucketAcl,
  });
});

test('grants are added and removed, and those for strangers saved after a question', async () => {
  // The grant for log delivery matches no canned ACL, so the tab opens with the list of grants.
  grants = [owners, logs];
  await tab();
  await expect.element(button('Remove FULL_CONTROL of 75aa57f0')).toBeVisible();
  await expect.element(button('Save ACL')).toBeDisabled();

  await button('Add Grant').click();
  // Sent while empty on purpose: the form has to stay open and name the missing ID.
  await button('Add').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('Canonical User ID is required.');
  await page.getByLabelText('Canonical User ID *').fill('79a59df9');
  await button('Add').click();
  await button('Add Grant').click();
  await choose('Grantee Type', 'Group (URI)');
  await choose('Group URI *', 'All Users (Public)');
  await choose('Permission', 'Read ACL');
  await button('Add').click();
  await expectAccessible();
  await button('Save ACL').click();
  // Log delivery is not named among the audience, though its WRITE is among the permissions, as
  // these are gathered from all groups.
  await expect
    .element(question)
    .toHaveTextContent('photos for:Anyone on the internet (All Users)Permissions: WRITE, READ_ACP.');
  await expectAccessible();
  // Pressing Save has only opened the question so far.
  expect(putBucketAcl).not.toHaveBeenCalled();

  const error = 'Block Public Access forbids it.';
  // Holds for one call. The second press gets the usual answer, which shows that the question
  // survives a failure and can be confirmed again.
  putBucketAcl.mockResolvedValueOnce({ success: false, error });
  await button('Save broad-access ACL').click();
  await expect.element(question.getByRole('alert')).toHaveTextContent(error);
  await button('Save broad-access ACL').click();
  await expect.element(page.getByText("Successfully updated ACL for bucket 'photos'.")).toBeVisible();
  await expect.element(question).not.toBeInTheDocument();
  const acl = { grants: [owners, logs, partners, everybodys] };
  // `seen` is the list as it was read, without the two added grants, while `acl` has all four in
  // the order of adding.
  expect(putBucketAcl).toHaveBeenLastCalledWith({ bucketName: 'photos', acl, seen: [owners, logs] });

  // The names find the buttons whatever the position of their rows, which moves with each removal.
  for (const name of [
    'WRITE of Log Delivery',
    'READ_ACP of All Users (Public)',
    'READ of 79a59df9',
    'FULL_CONTROL of 75aa57f0',
  ])
    await button(`Remove ${name}`).click();
  await button('Save ACL').click();
  await expect.element(page.getByText('At least one grant is required for custom ACL.')).toBeVisible();
  // The refused save and the one that worked; the try with an empty list sent nothing.
  expect(putBucketAcl).toHaveBeenCalledTimes(2);
});

test('what shows is what is saved: a list by its name, or the grants', async () => {
  grants = [owners, partners];
  await tab();
  // Removed, brought back by discarding, and removed again: the second removal finds its button
  // only if discarding restored the grant.
  await button('Remove READ of 79a59df9').click();
  await button('Discard changes').click();
  await button('Remove READ of 79a59df9').click();
  await button('Canned ACL').click();
  await expect.element(page.getByRole('combobox')).toHaveTextContent('Custom grants');
  // The removed grant is an unsaved edit, but not one of a canned ACL, so this mode has nothing to
  // save.
  await expect.element(button('Save ACL')).toBeDisabled();
  await choose('Select Canned ACL', 'Private');
  // Going to the grants and back must not lose the chosen name.
  await button('Custom ACL').click();
  await expect.element(button('Remove FULL_CONTROL of 75aa57f0')).toBeVisible();
  await button('Canned ACL').click();
  await button('Save ACL').click();
  await expect.element(page.getByText('ACL Updated')).toBeVisible();
  const acl = { cannedAcl: 'private' };
  // One call with the name alone: the edited list of grants is not sent along, and `seen` still
  // has the partner's grant.
  expect(putBucketAcl).toHaveBeenCalledExactlyOnceWith({
    bucketName: 'photos',
    acl,
    seen: [owners, partners],
  });
  await expect.element(page.getByRole('combobox')).toHaveTextContent('Private');
});

test('the card starts from what the bucket has, and asks before it lets in strangers', async () => {
  const { unmount } = await card();
  const field = page.getByRole('combobox', { name: 'Canned ACL' });
  await expect.element(field).toHaveTextContent('Private');
  // Grants that amount to a canned ACL bring no notice about custom ones.
  expect(page.getByText('custom grants').query()).toBeNull();
  await choose('Canned ACL', 'Public Read');
  await expect.element(page.getByText('Unsaved ACL changes')).toBeVisible();
  await button('Discard changes').click();
  await expect.element(field).toHaveTextContent('Private');
  await expect.element(button('Save ACL')).toBeDisabled();
  // The first card must go before the second is rendered, or each query would find two of
  // everything.
  await unmount();

  // Matches no canned ACL and includes everybody, so the notice has to warn and to name the
  // audience.
  grants = [owners, partners, everybodys];
  await card();
  await expect.element(field).toHaveTextContent('Custom grants');
  await expect.element(page.getByText('They include: Anyone on the internet (All Users).')).toBeVisible();
  await expectAccessible();
  await button('Open full editor').click();
  expect(openFullEditor).toHaveBeenCalledWith('acl');
  await choose('Canned ACL', 'Public Read');
  await button('Save ACL').click();
  await expect.element(question).toHaveTextContent('Permissions: public-read.');
  // Looked up inside the question. Cancelling drops the question but not the choice, so Save can
  // be pressed again right after it.
  await question.getByRole('button', { name: 'Cancel' }).click();
  expect(putBucketAcl).not.toHaveBeenCalled();
  await button('Save ACL').click();
  await button('Save broad-access ACL').click();
  await expect.element(page.getByText("Saved ACL for 'photos'.")).toBeVisible();
});

test('nothing can be saved while the ACL cannot be read', async () => {
  answerApi({
    getBucketAcl: async () => ({ success: false, code: 'AccessDenied', error: 'Access Denied' }),
  });
  // Both views read through `AclReading`, so both must name the permission that is needed. Each is
  // unmounted before the next, as its alert would otherwise be found too.
  for (const show of [tab, card]) {
    const { unmount } = await show();
    await expect.element(page.getByRole('alert')).toHaveTextContent('s3:GetBucketAcl');
    // The button has to be absent, not just disabled: without data no editor is mounted.
    expect(button('Save ACL').query()).toBeNull();
    await unmount();
  }
});
