/*
 * Drives the create-bucket dialog from the sidebar in a real browser, with the creation and the
 * bucket list mocked. The variable `buckets` plays the server's list: a creation changes it, and
 * the sidebar shows the change after it has asked again. The tests check what is sent, what is
 * said after success, refusal or a lost reply, what the dialog remembers, and where the focus
 * goes.
 */
import type { Api } from '@corvane/bridge/api.ts';
import type { CompatibleProfile } from '@corvane/bridge/connections/compatibleEndpoints.ts';
import type { BucketCreation } from '@corvane/bridge/objects/createBucket.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { credentialsStore } from '../../connections/index.ts';
import { answerApi, expectAccessible, inWindow, readOnlyProfile } from '../../testing/index.ts';
import { sendWindowEvent, type WorkspaceMode } from '../../window/index.ts';
import { TestSidebar } from '../sidebar/TestSidebar.tsx';

/**
 * Locators search anew each time they are used, so they can be shared here before the dialog
 * exists.
 */
const dialog = page.getByRole('dialog');
const name = page.getByLabelText('Bucket Name');
const button = (label: string) => page.getByRole('button', { name: label });
/**
 * An empty bucket list offers a second button of this name, hence the first one within the
 * navigation.
 */
const plus = page.getByRole('navigation').getByRole('button', { name: 'Create New Bucket' }).first();
const bucket = (of: string) => button(`Select bucket: ${of}`);
const toggle = (label: string) => page.getByRole('switch', { name: label });
/**
 * A notification and the dialog can each show an alert, so they are told apart by their text.
 */
const alert = (text: string) => page.getByRole('alert').filter({ hasText: text });

const made: BucketCreation = { success: true, bucketCreated: true, partial: false, stages: [] };
const createBucket = vi.fn<Api['createBucket']>();
/**
 * What the mocked refresh answers. A test that changes it acts as the server, and the sidebar
 * knows nothing of it until it refreshes.
 */
let buckets: string[];

beforeEach(async () => {
  buckets = ['logs'];
  // By default a creation succeeds and puts the name into the list, so the next refresh finds it.
  createBucket.mockReset().mockImplementation(async ({ bucketName }) => {
    buckets = [...buckets, bucketName];
    return made;
  });
  // The list is read at the time of each call, so a refresh sees what a test has assigned since.
  answerApi({ createBucket, refreshBuckets: async () => ({ success: true, buckets }) });
  credentialsStore.setState({
    ...credentialsStore.getInitialState(),
    // What is typed is kept for each connection.
    accessKeyId: crypto.randomUUID(),
    region: 'eu-west-1',
    buckets,
  });
});

/**
 * In "browse" the dialog is opened with the plus button of the sidebar. For other modes the window
 * event asks for it.
 */
async function open(viewMode: WorkspaceMode = 'browse') {
  await render(inWindow(<TestSidebar viewMode={viewMode} />));
  if (viewMode === 'browse') await plus.click();
  else sendWindowEvent('mirelo:sidebar-action', { action: 'create-bucket' });
  await expect.element(dialog).toBeVisible();
}

/** The dialog is loaded when it is opened. What is typed before its field has the focus goes elsewhere. */
async function typeName(keys: string) {
  await expect.element(name).toHaveFocus();
  await userEvent.keyboard(keys);
}

/**
 * What is sent when nothing but the name is given. Other tests spread it and override just what
 * they change, which also proves that the rest stays as it was.
 */
const safe = {
  versioningEnabled: false,
  objectLockEnabled: false,
  blockPublicAccess: true,
  publicAccessBlock: {
    BlockPublicAcls: true,
    IgnorePublicAcls: true,
    BlockPublicPolicy: true,
    RestrictPublicBuckets: true,
  },
  defaultEncryption: { type: 'SSE-S3' },
};

test('a name and Enter make a safe bucket, once, and it stands in the list', async () => {
  // The reply is held back so that the dialog can be looked at while the bucket is being made.
  const reply = Promise.withResolvers<BucketCreation>();
  createBucket.mockReturnValue(reply.promise);
  await open();
  // The second Enter arrives while the first request is under way and must not send another.
  await typeName('photos{Enter}{Enter}');
  await expect.element(button('Creating...')).toBeDisabled();
  // Escape must not close the dialog now. The disabled Cancel button, still found afterwards,
  // shows that it is open.
  await userEvent.keyboard('{Escape}');
  await expect.element(button('Cancel')).toBeDisabled();
  // The Region sent is us-east-1 although the connection is set to eu-west-1: on AWS the dialog
  // starts from its own choice.
  expect(createBucket).toHaveBeenCalledExactlyOnceWith({
    bucketName: 'photos',
    region: 'us-east-1',
    s3Options: safe,
  });

  // The list has to change before the reply is released, because the refresh that follows the
  // reply reads it.
  buckets = ['logs', 'photos'];
  reply.resolve(made);
  await expect.element(bucket('photos')).toBeVisible();
  await expect.element(dialog).not.toBeInTheDocument();
  await expect.element(plus).toHaveFocus();
  await plus.click();
  // After a success the typed name is forgotten, unlike after a failure.
  await expect.element(name).toHaveValue('');
});

// Two characters are one too few, and 64 are one too many. The name with a blank at its end shows
// that names are refused and not quietly trimmed.
test.each([
  ['ab', 'Bucket name must be at least 3 characters long.'],
  ['a'.repeat(64), 'Bucket name must be no more than 63 characters long.'],
  ['Photos', 'Bucket name can only contain lowercase letters'],
  ['photos ', 'Bucket name can only contain lowercase letters'],
])('the name "%s" is not sent', async (typed, reason) => {
  await open();
  await name.fill(typed);
  // Nothing is complained about while typing; the reason appears with Enter and leaves again once
  // the name is right.
  expect(page.getByRole('alert').query()).toBeNull();
  await userEvent.keyboard('{Enter}');
  await expect.element(alert(reason)).toBeVisible();
  await expect.element(name).toHaveFocus();
  await name.fill('photos');
  await expect.element(alert(reason)).not.toBeInTheDocument();
  expect(createBucket).not.toHaveBeenCalled();
});

test('what S3 refuses can be read where it is changed, and is there again after closing', async () => {
  const error = 'Bucket name must not contain consecutive dots.';
  createBucket.mockResolvedValueOnce({ success: false, error, code: 'InvalidBucketName' });
  await open();
  // Two dots in a row pass the dialog's own check, so this name reaches the mocked server and its
  // refusal can be shown.
  await typeName('my..photos{Enter}');
  await expect
    .element(alert('Bucket Creation Failed'))
    .toHaveTextContent(`${error} (Code: InvalidBucketName)`);
  // The reason is part of the field's accessible description, so it is announced together with the
  // field that has to be changed.
  await expect.element(name).toHaveAccessibleDescription(expect.stringContaining(error));
  await expect.element(name).toHaveFocus();

  // The bucket is made, but the call throws. The dialog can just report an error, yet the list
  // must be read again, as the check for "photos" in the sidebar shows.
  createBucket.mockImplementationOnce(async () => {
    buckets = ['logs', 'photos'];
    throw new Error('The reply was lost.');
  });
  await name.fill('photos');
  await userEvent.keyboard('{Enter}');
  await expect.element(alert('Bucket Creation Error')).toBeVisible();
  await expect.element(dialog.getByRole('alert')).toHaveTextContent('The reply was lost.');

  await userEvent.keyboard('{Escape}');
  await expect.element(dialog).not.toBeInTheDocument();
  await expect.element(bucket('photos')).toBeVisible();
  await plus.click();
  // Closing keeps the typed name but drops the message, which belonged to the attempt before.
  await expect.element(name).toHaveValue('photos');
  await expect.element(dialog.getByRole('alert')).not.toBeInTheDocument();

  // Another account has nothing to do with it.
  credentialsStore.setState({ accessKeyId: crypto.randomUUID() });
  // A change of access key closes the open dialog, and the name typed under the old key is not
  // offered under the new one.
  await expect.element(dialog).not.toBeInTheDocument();
  await plus.click();
  await expect.element(name).toHaveValue('');
});

test('a bucket that is not set up as asked is told and listed', async () => {
  createBucket.mockImplementationOnce(async () => {
    buckets = ['logs', 'photos'];
    // success is false, but bucketCreated is true. The problem is told in an alert, while the
    // dialog closes and the list is refreshed as after a success.
    return { success: false, bucketCreated: true, partial: true, error: 'Encryption failed.' };
  });
  await open();
  await typeName('photos{Enter}');
  await expect
    .element(alert('Bucket Created — Configuration Incomplete'))
    .toHaveTextContent('Encryption failed.');
  await expect.element(dialog).not.toBeInTheDocument();
  await expect.element(bucket('photos')).toBeVisible();
});

test('the folded settings say how they are set, and are sent', async () => {
  await open();
  await typeName('photos');
  const versioning = button('Versioning and Object Lock');
  await versioning.click();
  // Object Lock needs versioning. Its switch is disabled until versioning is on, and once the lock
  // is on, versioning can no longer be switched off.
  await expect.element(toggle('Enable Object Lock')).toBeDisabled();
  await toggle('Enable Object Versioning').click();
  await toggle('Enable Object Lock').click();
  await expect.element(toggle('Enable Object Versioning')).toBeDisabled();
  await expect.element(versioning).toHaveTextContent('Both on');

  const access = button('Block Public Access');
  await access.click();
  // One of the four flags off is enough to uncheck the switch for all of them, to change the
  // summary to "Partly on" and to send blockPublicAccess as false. The other three flags stay
  // true.
  await toggle('Ignore public ACLs').click();
  await expect.element(toggle('Block All Public Access')).not.toBeChecked();
  await expect.element(access).toHaveTextContent('Partly on');

  await button('Encryption').click();
  await page.getByRole('combobox', { name: 'Default Server-Side Encryption' }).click();
  await page.getByRole('option', { name: 'AWS KMS key (SSE-KMS)' }).click();
  // The blanks around the key's ARN are typed on purpose: the request must carry it without them.
  await page.getByLabelText('AWS KMS Key ARN (Optional)').fill(' arn:aws:kms:key ');
  await expectAccessible(dialog.element());
  await button('Create Bucket').click();
  await expect.element(bucket('photos')).toBeVisible();
  expect(createBucket.mock.lastCall![0].s3Options).toEqual({
    ...safe,
    versioningEnabled: true,
    objectLockEnabled: true,
    blockPublicAccess: false,
    publicAccessBlock: { ...safe.publicAccessBlock, IgnorePublicAcls: false },
    defaultEncryption: { type: 'SSE-KMS', kmsKeyArn: 'arn:aws:kms:key' },
  });
});

test('a website is public, and says what it still needs', async () => {
  const websiteUrl = 'http://shop.s3-website-us-east-1.amazonaws.com';
  createBucket.mockResolvedValue({ ...made, websiteUrl });
  const writeClipboardText = vi.fn(async () => {});
  const openExternalLink = vi.fn<Api['openExternalLink']>(async () => ({ success: true }));
  answerApi({ writeClipboardText, openExternalLink });
  await open();
  await typeName('shop');
  await button('Static Website').click();
  await toggle('Enable Static Website Hosting').click();
  // A blank index document is not sent as it is; the request below has "index.html" in its place.
  await page.getByLabelText('Index Document').fill(' ');
  await expect.element(button('Block Public Access')).toHaveTextContent('Off for the website');
  await button('Block Public Access').click();
  await expect.element(toggle('Block All Public Access')).toBeDisabled();
  const error = 'Static website bucket creation canceled by the user.';
  // The first attempt gets this one-time reply, and the next falls back to the success set above.
  // A cancelled creation leaves the dialog open, so the same button can be clicked again.
  createBucket.mockResolvedValueOnce({ success: false, error, code: 'USER_CANCELED' });
  await button('Create Bucket').click();
  await expect.element(alert('Bucket Creation Failed')).toHaveTextContent(error);
  // The cancellation is told in a notification outside the dialog, since there is no field to
  // correct.
  expect(dialog.getByRole('alert').query()).toBeNull();

  await button('Create Bucket').click();
  await expect.element(page.getByText('Bucket Created with Static Website Hosting')).toBeVisible();
  // The four flags are sent as they were set, all true, although the dialog shows the block as off
  // for the website. The website setting goes along with them.
  expect(createBucket.mock.lastCall![0].s3Options).toEqual({
    ...safe,
    staticWebsiteHosting: { enabled: true, indexDocument: 'index.html' },
  });
  // With a website, the creation does not simply end: a second dialog follows with the address and
  // ways to copy and open it.
  await expect
    .element(page.getByRole('dialog', { name: 'Static Website Hosting Setup Complete' }))
    .toBeVisible();
  await expect.element(dialog).toHaveTextContent(websiteUrl);
  await expectAccessible(dialog.element());
  await button('Copy website URL').click();
  await button('Open website in browser').click();
  expect(writeClipboardText).toHaveBeenCalledExactlyOnceWith(websiteUrl);
  expect(openExternalLink).toHaveBeenCalledExactlyOnceWith(websiteUrl);
  await button('Got it').click();
  await expect.element(dialog).not.toBeInTheDocument();
  await expect.element(plus).toHaveFocus();
});

test('on a compatible server, the bucket is made as the server has it', async () => {
  // The profile has just the fields this test needs, hence the double assertion. Versioning is
  // unsupported and the website is supported, so one switch must be disabled and the other usable.
  const profile = {
    label: 'Garage',
    capabilities: { versioning: { status: 'unsupported' }, website: { status: 'supported' } },
  } as Partial<CompatibleProfile> as CompatibleProfile;
  answerApi({ compatibleEndpointAnalyze: async () => ({ success: true, profile }) as never });
  credentialsStore.setState({ endpointUrl: 'https://garage.example.com', region: 'garage' });
  await open();
  await typeName('photos');
  // There is no Region to choose here: the connection's own Region is named in the text and sent
  // with the request.
  expect(page.getByRole('combobox').query()).toBeNull();
  await expect.element(dialog).toHaveTextContent("created in this connection's Region, garage.");
  await expect.element(button('Encryption')).toHaveTextContent('Provider default');
  await button('Versioning').click();
  await expect
    .element(toggle('Enable Object Versioning'))
    .toHaveAccessibleDescription(/Not supported by Garage/);
  await expect.element(toggle('Enable Object Versioning')).toBeDisabled();
  await button('Static Website').click();
  await toggle('Enable Static Website Hosting').click();
  await expectAccessible(dialog.element());
  await button('Create Bucket').click();
  // The reply has no websiteUrl, and no address is made up for it; the dialog says who knows it.
  await expect.element(page.getByText('Only the provider of this storage knows')).toBeVisible();
  // Unlike on AWS, the website here sends the block with its four flags off, and the encryption is
  // NONE, which the dialog calls "Provider default".
  expect(createBucket).toHaveBeenCalledExactlyOnceWith({
    bucketName: 'photos',
    region: 'garage',
    s3Options: {
      ...safe,
      blockPublicAccess: false,
      publicAccessBlock: {
        BlockPublicAcls: false,
        IgnorePublicAcls: false,
        BlockPublicPolicy: false,
        RestrictPublicBuckets: false,
      },
      defaultEncryption: { type: 'NONE' },
      staticWebsiteHosting: { enabled: true, indexDocument: 'index.html' },
    },
  });
});

// Outside "browse" there is no list in which the new bucket could be seen, so a status message has
// to name it.
test('where the buckets are not listed, it says that there is one more', async () => {
  await open('home');
  await typeName('photos{Enter}');
  await expect
    .element(page.getByRole('status').filter({ hasText: 'Bucket created' }))
    .toHaveTextContent('photos');
});

// The dialog still opens under a read-only profile. It gives the reason and disables the button.
test('a read-only profile makes none', async () => {
  answerApi(readOnlyProfile);
  await open();
  await expect.element(dialog).toHaveTextContent('Read-only profile: creating buckets is disabled.');
  await expect.element(button('Create Bucket')).toBeDisabled();
  await expectAccessible(dialog.element());
});

// The offer disappears as soon as the first bucket is listed, and the button that opened the
// dialog goes with it. The focus must then move to the plus button, which is still there.
test('the first bucket is offered where there is none, and the focus does not get lost with the offer', async () => {
  buckets = [];
  credentialsStore.setState({ buckets });
  await open();
  await userEvent.keyboard('{Escape}');
  // With an empty list two buttons have this name: index 0 is the plus button, and index 1 is the
  // offer.
  await page.getByRole('button', { name: 'Create New Bucket' }).nth(1).click();
  await typeName('photos{Enter}');
  await expect.element(bucket('photos')).toBeVisible();
  await expect.element(plus).toHaveFocus();
});
