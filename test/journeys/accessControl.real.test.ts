/*
 * Changes who may use a bucket through the app's window, and then asks the server what it really
 * holds, since a message in the window proves nothing about the bucket. The tests share one
 * server, which is erased and filled anew before each of them. One test adds a second server with
 * a bucket of the same name, and another kills the program between saving a policy and restoring
 * the one before.
 */
import { once } from 'node:events';
import {
  CreateBucketCommand,
  GetBucketAclCommand,
  GetBucketOwnershipControlsCommand,
  GetBucketPolicyCommand,
  GetPublicAccessBlockCommand,
  PutBucketOwnershipControlsCommand,
  PutBucketPolicyCommand,
  PutPublicAccessBlockCommand,
} from '@aws-sdk/client-s3';
import type { Locator, Page } from 'playwright-core';
import { beforeEach, expect, it } from 'vitest';
import { startLocalAws } from '../aws/index.ts';
import { startAwsForTests } from '../support/awsForTests.ts';
import { connect } from '../support/connect.ts';
import { launchApp } from '../support/launchApp.ts';
import { temporaryFolder } from '../support/temporaryFolder.ts';

const aws = await startAwsForTests();
/**
 * A launch with these variables needs no `connect`; the test that launches without them connects
 * by hand.
 */
const signedIn = { ...aws.env, CORVANE_DEMO_SESSION: '1' };
const site = { Bucket: 'site' };

/** As S3 makes buckets since 2023. */
beforeEach(async () => {
  await aws.erase();
  const s3 = aws.client();
  for (const Bucket of ['site', 'drafts']) await s3.send(new CreateBucketCommand({ Bucket }));
  const Rules = [{ ObjectOwnership: 'BucketOwnerEnforced' as const }];
  // This setting switches ACLs off, so the first test has to enable them before it can see their
  // type. Only `site` gets these settings, not `drafts`.
  await s3.send(new PutBucketOwnershipControlsCommand({ ...site, OwnershipControls: { Rules } }));
  await s3.send(new PutPublicAccessBlockCommand({ ...site, PublicAccessBlockConfiguration: flags(true) }));
});

const flags = (isOn: boolean) => ({
  BlockPublicAcls: isOn,
  IgnorePublicAcls: isOn,
  BlockPublicPolicy: isOn,
  RestrictPublicBuckets: isOn,
});

/** What S3 has of the bucket. */
async function readAccess() {
  const s3 = aws.client();
  // S3 answers with an error where a bucket has no policy, so a failed request is read as
  // `undefined`.
  const policy = await s3.send(new GetBucketPolicyCommand(site)).catch(() => undefined);
  const block = await s3.send(new GetPublicAccessBlockCommand(site));
  const { OwnershipControls } = await s3.send(new GetBucketOwnershipControlsCommand(site));
  const { Grants } = await s3.send(new GetBucketAclCommand(site));
  // The policy is parsed, so spacing and the order of keys do not matter in comparisons. A group's
  // URI is cut to its last part: a grant that lets everyone read would show as `AllUsers READ`. A
  // grantee without a URI is called `owner`.
  return {
    policy: policy?.Policy && JSON.parse(policy.Policy),
    block: block.PublicAccessBlockConfiguration,
    ownership: OwnershipControls?.Rules?.[0]?.ObjectOwnership,
    grants: Grants?.map(
      ({ Grantee, Permission }) => `${Grantee?.URI?.split('/').at(-1) ?? 'owner'} ${Permission}`,
    ),
  };
}

const press = (place: Page | Locator, name: string) =>
  place.getByRole('button', { name, exact: true }).click();
/**
 * `exact` counts for strings only; a pattern such as `/^Policy/` also finds a tab whose name goes
 * on after that word.
 */
const showTab = (dialog: Locator, name: string | RegExp) =>
  dialog.getByRole('tab', { name, exact: true }).click();
/** Does what the user is told of afterwards. That leaves soon, so it is looked for from the beginning. */
const untilTold = (page: Page, text: string | RegExp, act: Promise<void>) =>
  Promise.all([page.getByText(text).first().waitFor(), act]);
const choose = async (page: Page, field: Locator, option: string) => {
  await field.click();
  await page.getByRole('option', { name: option, exact: true }).click();
};

async function openInspector(page: Page, bucket: string): Promise<Locator> {
  await press(page, `Select bucket: ${bucket}`);
  await page.getByRole('region', { name: 'Bucket objects', exact: true }).waitFor();
  await page.keyboard.press('Control+\\');
  // A locator searches anew at each use, so it still works after the window has gone to another
  // bucket or server.
  return page.getByRole('complementary', { name: 'Object and bucket inspector' });
}

async function openAccessControl(page: Page, bucket: string): Promise<Locator> {
  await page.getByRole('button', { name: `Select bucket: ${bucket}`, exact: true }).hover();
  await press(page, `Actions for bucket ${bucket}`);
  await page.getByRole('menuitem', { name: 'Access Control' }).click();
  const dialog = page.getByRole('dialog', { name: `Access Control - ${bucket}` });
  await dialog.waitFor();
  return dialog;
}

it('a bucket becomes public for a website, and private again', async () => {
  await using app = await launchApp({ env: signedIn });
  const { page } = app;
  const dialog = await openAccessControl(page, 'site');
  // Each call flips the two checkboxes about policies: the first call turns them off and the
  // second turns them on again. They stand for `BlockPublicPolicy` and `RestrictPublicBuckets`, as
  // the comparisons below show; the two flags about ACLs stay on throughout.
  const togglePolicyBlocks = async () => {
    await showTab(dialog, 'Public Access');
    for (const kind of ['new', 'any'])
      await dialog.getByRole('checkbox', { name: new RegExp(`${kind} public bucket policies`) }).click();
    await press(dialog, 'Save Changes');
    // There is nothing left to save. What tells so may still stand there from the time before.
    await dialog.locator('button:disabled', { hasText: 'Save Changes' }).waitFor();
  };

  // ACLs have no effect yet, and cannot be edited.
  await dialog.getByText('ACLs disabled — Bucket owner enforced.').waitFor();
  // `count` does not wait, so it comes after the text that shows that the tab has loaded.
  expect(await dialog.getByText('ACL Type').count()).toBe(0);
  await dialog
    .getByRole('checkbox', { name: 'I understand that existing ACL grants will take effect.' })
    .click();
  await press(dialog, 'Enable ACLs');
  await dialog.getByText('ACL Type').waitFor();

  // What a template leaves open keeps the policy from being saved.
  await showTab(dialog, 'Bucket Policy');
  const templates = dialog.getByRole('combobox', { name: /template/i });
  await choose(page, templates, 'Read/Write Specific Prefix');
  await untilTold(page, 'Placeholders not replaced', press(dialog, 'Save Policy'));
  await choose(page, templates, 'Public Read Access');
  await dialog.getByText('lets anyone on the internet read or list objects').waitFor();

  // Block Public Access is in the way, until the user changes it on purpose. The policy stays meanwhile.
  await untilTold(page, 'Failed to Update Policy', press(dialog, 'Save Policy'));
  // The refused save has left no policy and all four blocks on. Only the ownership differs from
  // the beginning, because ACLs were enabled above.
  expect(await readAccess()).toEqual({
    policy: undefined,
    block: flags(true),
    ownership: 'BucketOwnerPreferred',
    grants: ['owner FULL_CONTROL'],
  });
  await togglePolicyBlocks();
  await showTab(dialog, 'Bucket Policy');
  // No template is chosen a second time, so this saves the text that was refused before.
  await untilTold(page, 'Policy Updated', press(dialog, 'Save Policy'));
  const open = { Effect: 'Allow', Principal: '*', Action: 's3:GetObject', Resource: 'arn:aws:s3:::site/*' };
  expect(await readAccess()).toEqual({
    policy: { Version: '2012-10-17', Statement: [{ Sid: 'PublicReadGetObject', ...open }] },
    block: { ...flags(true), BlockPublicPolicy: false, RestrictPublicBuckets: false },
    ownership: 'BucketOwnerPreferred',
    grants: ['owner FULL_CONTROL'],
  });

  await press(dialog, 'Delete Policy');
  const question = page.getByRole('dialog', { name: 'Delete bucket policy?' });
  await untilTold(page, 'Policy Deleted', press(question, 'Delete policy'));
  await togglePolicyBlocks();
  // Ownership and grants are left out here, as ACLs stay enabled to the end.
  expect(await readAccess()).toMatchObject({ policy: undefined, block: flags(true) });
  await page.keyboard.press('Escape');
  await dialog.waitFor({ state: 'detached' });
});

/**
 * A policy that only denies gives nobody access, so S3 does not count it as public and accepts it
 * while the blocks are on. The `Sid` is the mark by which the tests tell one text from another.
 */
const deny = (Sid: string, bucket = 'site') => ({
  Version: '2012-10-17',
  Statement: [
    { Sid, Effect: 'Deny', Principal: '*', Action: 's3:DeleteBucket', Resource: `arn:aws:s3:::${bucket}` },
  ],
});

it('unsaved edits ask before another place shows, and reach no other bucket or server', async () => {
  await using other = await startLocalAws();
  const Bucket = 'backup';
  const policyOf = (Sid: string) => JSON.stringify(deny(Sid, Bucket));
  // Both servers have a bucket `backup`, and their policies differ only in the `Sid`. A draft
  // carried from one to the other would therefore show up by its mark.
  const servers = { first: aws, second: other };
  for (const [Sid, server] of Object.entries(servers)) {
    const s3 = server.client();
    await s3.send(new CreateBucketCommand({ Bucket }));
    await s3.send(new PutBucketPolicyCommand({ Bucket, Policy: policyOf(Sid) }));
  }
  await using app = await launchApp();
  const { page } = app;
  const question = page.getByRole('alertdialog');

  await connect(page, aws);
  await page.getByRole('button', { name: 'Show everything' }).click();
  const inspector = await openInspector(page, 'backup');
  const policy = inspector.getByRole('textbox', { name: 'Bucket policy JSON' });
  await showTab(inspector, /^Policy/);
  // The text is typed once the server's policy is there; otherwise a late answer could replace it.
  await policy.filter({ hasText: 'first' }).waitFor();
  await policy.fill(policyOf('typed'));
  // Each way out is tried and cancelled in turn, and the typed text must still stand after each.
  for (const way of ['Select bucket: site', 'Home', 'Close inspector']) {
    await page.getByRole('button', { name: way }).click();
    await question.getByText('You have unsaved bucket policy changes.').waitFor();
    await press(question, 'Cancel');
    await question.waitFor({ state: 'detached' });
    await policy.filter({ hasText: 'typed' }).waitFor();
  }
  await page.getByRole('button', { name: 'Home' }).click();
  await press(question, 'Discard changes');

  await connect(page, other);
  // The inspector and its tab are not opened again: they are expected to show the bucket of the
  // second server, with `second` and not the discarded `typed`.
  await press(page, 'Select bucket: backup');
  await policy.filter({ hasText: 'second' }).waitFor();
  await policy.fill(policyOf('third'));
  await untilTold(page, 'Policy saved', press(inspector, 'Save'));
  const found = Object.values(servers).map(async (server) => {
    const { Policy } = await server.client().send(new GetBucketPolicyCommand({ Bucket }));
    return JSON.parse(Policy!);
  });
  // The first server must have kept its policy although `typed` was entered there, and only the
  // second may have the saved one. The order is that of `servers`.
  expect(await Promise.all(found)).toEqual([deny('first', Bucket), deny('third', Bucket)]);
});

it('the policy before the last save comes back after the program was killed', async () => {
  // This policy goes straight to the server, so the program learns of it only by reading the
  // bucket.
  await aws.client().send(new PutBucketPolicyCommand({ ...site, Policy: JSON.stringify(deny('Before')) }));
  const userDataDir = temporaryFolder();
  // Both launches use the same folder, so the second one finds what the first had written by the
  // time it was killed.
  const launch = () => launchApp({ userDataDir, env: signedIn });
  const first = await launch();
  const before = await openInspector(first.page, 'site');
  await showTab(before, 'Policy');
  await press(before, 'Side-by-side');
  const editor = before.getByRole('textbox', { name: 'Bucket policy JSON' });
  await editor.fill(JSON.stringify(deny('After')));
  await untilTold(first.page, 'Policy saved', press(before, 'Save'));
  // SIGKILL leaves the program no moment to save anything. The wait for its end keeps two programs
  // from using the folder at once; the event cannot be missed, as it comes no earlier than the
  // next turn of the event loop.
  first.main.kill('SIGKILL');
  await once(first.main, 'exit');

  await using second = await launch();
  const after = await openInspector(second.page, 'site');
  await after.getByRole('button', { name: 'History' }).click();
  await after.getByText('2 saved snapshots').waitFor();
  // The last of the two snapshots holds the policy from before the save. Restoring is followed by
  // Save, and only then is the bucket compared.
  await after.getByRole('button', { name: 'Restore' }).last().click();
  await untilTold(second.page, 'Policy saved', press(after, 'Save'));
  expect((await readAccess()).policy).toEqual(deny('Before'));
});
