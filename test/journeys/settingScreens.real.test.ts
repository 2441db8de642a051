/*
 * Edits bucket settings through the app's dialogs and checks against S3 itself that nothing else
 * in them changes. The first test walks through the table of changes: it makes one, reads the
 * settings back, undoes the expected difference in the text and compares the result with the
 * reading before. The second lets another client write while an editor is open. The third uses two
 * servers that have a bucket of the same name. The tests share one local AWS, which is erased and
 * furnished anew before each of them.
 */
import {
  CreateBucketCommand,
  GetBucketAccelerateConfigurationCommand,
  GetBucketLifecycleConfigurationCommand,
  GetBucketNotificationConfigurationCommand,
  GetBucketRequestPaymentCommand,
  GetBucketVersioningCommand,
  PutBucketLifecycleConfigurationCommand,
  PutBucketNotificationConfigurationCommand,
} from '@aws-sdk/client-s3';
import type { Locator, Page } from 'playwright-core';
import { beforeEach, expect, it } from 'vitest';
import { type LocalAws, startLocalAws } from '../aws/index.ts';
import { approveCosts } from '../support/approveCosts.ts';
import { startAwsForTests } from '../support/awsForTests.ts';
import { connect } from '../support/connect.ts';
import { furnishBucket, readSettings } from '../support/furnishBucket.ts';
import { launchApp } from '../support/launchApp.ts';
import { makeFunction } from '../support/makeFunction.ts';

const films = 'films';
const aws = await startAwsForTests();
const signedIn = { ...aws.env, CORVANE_DEMO_SESSION: '1' };

beforeEach(async () => {
  await aws.erase();
  await furnishBucket(aws.client(), films);
});

/**
 * The match is exact because films is also the beginning of films-logs, and a click fails when its
 * locator finds several buttons.
 */
const select = (page: Page, bucket: string) =>
  page.getByRole('button', { name: `Select bucket: ${bucket}`, exact: true }).click();

type Entry = 'Settings' | 'Advanced features';

/** Opens one of the two dialogs with the settings of the bucket that is shown. */
async function open(page: Page, entry: Entry): Promise<Locator> {
  await page.getByRole('button', { name: 'More bucket actions' }).click();
  await page.getByRole('menuitem', { name: entry, exact: true }).click();
  // The titles differ from the menu entries that open the dialogs: 'Settings' leads to 'Bucket
  // Settings'. The locator is returned without a wait, as the next action on it waits for the
  // dialog.
  return page.getByRole('dialog', { name: entry === 'Settings' ? 'Bucket Settings' : 'Advanced Features' });
}

/**
 * A dialog can hold two buttons of one name: 'Add Rule' opens the form and also submits it. The
 * first in document order is pressed, so callers pass the form as the place when they mean the
 * button inside it.
 */
const press = (place: Locator, name: string) =>
  place.getByRole('button', { name, exact: true }).first().click();
const fill = (place: Locator, label: string, text: string) =>
  place.getByLabel(label, { exact: true }).fill(text);
/** Does what the user is told of afterwards. That leaves soon, so it is looked for from the beginning. */
const untilTold = (page: Page, text: string | RegExp, act: Promise<void>) =>
  Promise.all([page.getByText(text).first().waitFor(), act]);
/** Looks at a change of the rules, and confirms it. */
async function confirmReview(place: Locator): Promise<void> {
  // The estimate is acknowledged before the confirmation is pressed. The second test calls this
  // twice, because a confirmation that meets rules changed elsewhere has to be given again.
  const panel = place.getByLabel('Lifecycle dry-run diff');
  await panel.getByRole('checkbox', { name: 'Acknowledge lifecycle cost estimate' }).click();
  await press(panel, 'Confirm exact change set');
}

/**
 * One edit as a row of the table. The first test uses entry and tab to get to the place, runs make
 * while it watches for told, and then turns news back to see that the rest of the settings is
 * untouched.
 */
interface Change {
  entry: Entry;
  /**
   * Without a tab the edit happens on the one the dialog opens with, so such a row has to be the
   * first of its dialog.
   */
  tab?: string;
  make: (dialog: Locator, page: Page) => Promise<void>;
  /** What the user is told in the end. */
  told: string | RegExp;
  /** The word that asks S3 for the setting. */
  setting?: string;
  /** What is new in S3's own XML, and what stood there before. All the rest is what it was. */
  news?: [text: string | RegExp, before: string][];
}

/**
 * The order matters: a row is compared with the settings as the row before left them, and the rows
 * of one dialog run without closing it in between.
 */
const changes: Change[] = [
  {
    entry: 'Settings',
    async make(dialog, page) {
      const section = dialog.getByRole('region', { name: 'Default encryption' });
      await press(section, 'Edit');
      await section.getByRole('switch', { name: 'S3 Bucket Key' }).click();
      await press(section, 'Save encryption');
      await approveCosts(page);
    },
    told: 'Default encryption updated',
    setting: 'encryption',
    news: [['<BucketKeyEnabled>false', '<BucketKeyEnabled>true']],
  },
  {
    entry: 'Settings',
    tab: 'Lifecycle',
    // Adding the rule in the form does not write it yet; the confirmed review does. Two
    // differences result: the new rule, and the older rule for old/, whose bare Prefix is now
    // wrapped in a Filter.
    async make(dialog) {
      await press(dialog, 'Add Rule');
      const form = dialog.getByRole('form', { name: 'New Rule' });
      await fill(form, 'Rule ID *', 'drafts');
      await fill(form, 'Prefix', 'drafts/');
      await form.getByLabel('Expire after').first().fill('3');
      await press(form, 'Add Rule');
      await confirmReview(dialog);
    },
    told: 'Lifecycle rules updated',
    setting: 'lifecycle',
    news: [
      // S3 takes old and new forms only apart.
      ['<Filter><Prefix>old/</Prefix></Filter>', '<Prefix>old/</Prefix>'],
      [
        '<Rule><Status>Enabled</Status><Expiration><Days>3</Days></Expiration><ID>drafts</ID><Filter><Prefix>drafts/</Prefix></Filter></Rule>',
        '',
      ],
    ],
  },
  {
    entry: 'Settings',
    tab: 'Notifications',
    // The pattern is greedy and runs from the first topic in the text to the last, so it stands
    // for the new entry as long as no other topic is configured.
    async make(dialog) {
      await press(dialog, 'Add Notification');
      const form = dialog.getByRole('form', { name: 'New Notification' });
      await fill(form, 'ARN *', 'arn:aws:sns:us-east-1:123456789012:news');
      await fill(form, 'Prefix Filter', 'drafts/');
      await press(form, 'Add Notification');
    },
    told: 'Notification added',
    setting: 'notification',
    news: [[/<TopicConfiguration>.*:news<.*<\/TopicConfiguration>/, '']],
  },
  {
    entry: 'Settings',
    tab: 'Replication',
    // The lookahead in the pattern forbids another opening Rule tag before drafts/. Without it the
    // match would start at the first rule of the text and take the rules of others with it.
    async make(dialog) {
      await press(dialog, 'Add Rule');
      const form = dialog.getByRole('form', { name: 'New Replication Rule' });
      await fill(form, 'Destination Bucket *', 'films-copies');
      await fill(form, 'Prefix Filter', 'drafts/');
      await press(form, 'Add Rule');
    },
    told: 'Replication rule added',
    setting: 'replication',
    news: [[/<Rule>(?:(?!<Rule>).)*drafts\/.*?<\/Rule>/, '']],
  },
  {
    entry: 'Settings',
    tab: 'Inventory',
    // Unlike replication, this form is followed by an approval of costs. The pattern again may not
    // cross the start of another configuration, so it removes the one named daily alone.
    async make(dialog, page) {
      await press(dialog, 'Add Configuration');
      const form = dialog.getByRole('form', { name: 'New Inventory Configuration' });
      await fill(form, 'Configuration ID *', 'daily');
      await fill(form, 'Destination Bucket *', 'films-logs');
      await press(form, 'Add Configuration');
      await approveCosts(page);
    },
    told: 'Inventory configuration added',
    setting: 'inventory',
    news: [
      [
        /<InventoryConfiguration [^>]*>(?:(?!<InventoryConfiguration ).)*<Id>daily<.*?<\/InventoryConfiguration>/,
        '',
      ],
    ],
  },
  {
    entry: 'Advanced features',
    tab: 'Tags',
    // This edits a tag that exists already, so the undoing puts back the old value films instead
    // of removing an element.
    async make(dialog) {
      await fill(dialog, 'Tag 1 value', 'cinema');
      await press(dialog, 'Save Tags');
    },
    told: 'Bucket tags updated',
    setting: 'tagging',
    news: [['<Value>cinema</Value>', '<Value>films</Value>']],
  },
  {
    entry: 'Advanced features',
    tab: 'Logging',
    async make(dialog) {
      await fill(dialog, 'Logging target prefix', 'requests/');
      await press(dialog, 'Save');
    },
    told: 'Server access logging enabled',
    setting: 'logging',
    news: [['<TargetPrefix>requests/</TargetPrefix>', '<TargetPrefix>films/</TargetPrefix>']],
  },
  {
    entry: 'Advanced features',
    tab: 'Lock',
    async make(dialog) {
      await press(dialog, 'Edit');
      await fill(dialog, 'Days', '7');
      await press(dialog, 'Save');
    },
    told: 'Object Lock configuration updated',
    setting: 'object-lock',
    news: [['<Days>7</Days>', '<Days>1</Days>']],
  },
  {
    entry: 'Advanced features',
    tab: 'Tiering',
    async make(dialog, page) {
      await press(dialog, 'Add');
      const form = dialog.getByRole('form', { name: 'New Configuration' });
      await fill(form, 'Configuration ID *', 'later');
      await press(form, 'Add');
      await approveCosts(page);
    },
    told: 'Intelligent-Tiering configuration added',
    setting: 'intelligent-tiering',
    news: [[/<IntelligentTieringConfiguration [^>]*><Id>later<.*?<\/IntelligentTieringConfiguration>/, '']],
  },
  {
    entry: 'Advanced features',
    tab: 'Acceleration',
    // No setting is named, so the texts that were read must be the same before and after the
    // click. Whether acceleration is on is asked of S3 at the end of the test.
    make: (dialog) => dialog.getByRole('switch', { name: 'Transfer Acceleration' }).click(),
    told: 'Transfer Acceleration enabled',
  },
  {
    entry: 'Advanced features',
    tab: 'Requester Pays',
    make: (dialog) => dialog.getByRole('switch', { name: 'Requester Pays' }).click(),
    told: 'Requesters now pay for downloads and requests',
  },
];

it('users change one setting after another on screen, and all that others have set up there stays', async () => {
  await using app = await launchApp({ env: signedIn });
  const { page } = app;
  await select(page, films);
  await page.getByText('This bucket is empty').waitFor();
  // Requests made while the bucket was being opened must not count below, so the record starts
  // anew just before the dialog opens.
  aws.reset();
  const first = await open(page, 'Settings');
  // Only what the dialog shows, and the menu before it: whether the bucket is a website, and how many functions it calls.
  await first.getByText('No object versions found.').waitFor();
  // A set ignores how often and in what order the operations were called, yet one operation too
  // many or too few still fails. Polling gives requests under way the time to be recorded.
  await expect
    .poll(() => new Set(aws.requests({ service: 's3' }).map(({ operation }) => operation)))
    .toEqual(
      new Set([
        'GetBucketWebsite',
        'GetBucketNotificationConfiguration',
        'GetBucketEncryption',
        'GetBucketVersioning',
        'ListObjectVersions',
      ]),
    );
  await press(first, 'Close');
  let settings = await readSettings(aws.client(), films);
  for (const [entry, ofDialog] of Map.groupBy(changes, ({ entry }) => entry)) {
    const dialog = await open(page, entry);
    for (const { tab, make, told, setting, news = [] } of ofDialog) {
      if (tab) await dialog.getByRole('tab', { name: tab, exact: true }).click();
      await untilTold(page, told, make(dialog, page));
      const now = await readSettings(aws.client(), films);
      // The copy takes the undoing, while now stays as it was read and becomes the yardstick for
      // the next row.
      const before = { ...now };
      if (setting)
        for (const [text, earlier] of news) {
          // The new text has to be there before it is replaced. For encryption, a BucketKeyEnabled
          // of false is found and turned back into true, after which the whole text must equal the
          // earlier reading.
          expect(before[setting]).toMatch(text);
          before[setting] = before[setting]!.replace(text, earlier);
        }
      expect(before, tab ?? entry).toEqual(settings);
      settings = now;
    }
    await press(dialog, 'Close');
  }

  // S3 keeps a bucket with locks from losing its versions, so another one gets some.
  await select(page, 'films-logs');
  const dialog = await open(page, 'Settings');
  const versions = dialog.getByRole('switch', { name: 'Bucket Versioning' });
  await untilTold(page, 'Versioning enabled for films-logs', versions.click());
  const versioning = await aws.client().send(new GetBucketVersioningCommand({ Bucket: 'films-logs' }));
  expect(versioning.Status).toBe('Enabled');
  // These two switches have no text to compare in the table, so S3 is asked for their state here.
  const { Status } = await aws.client().send(new GetBucketAccelerateConfigurationCommand({ Bucket: films }));
  const { Payer } = await aws.client().send(new GetBucketRequestPaymentCommand({ Bucket: films }));
  expect([Status, Payer]).toEqual(['Enabled', 'Requester']);
});

it('what another program adds while the editors are open stays, and so does what was typed', async () => {
  const s3 = aws.client();
  await using app = await launchApp({ env: signedIn });
  const { page } = app;
  await select(page, films);
  const dialog = await open(page, 'Settings');

  // The rule is typed and put up for review before the other client writes, so that the
  // confirmation meets rules that have changed in the meantime.
  await dialog.getByRole('tab', { name: 'Lifecycle' }).click();
  await press(dialog, 'Add Rule');
  const rule = dialog.getByRole('form', { name: 'New Rule' });
  await fill(rule, 'Rule ID *', 'drafts');
  await rule.getByLabel('Expire after').first().fill('3');
  await press(rule, 'Add Rule');
  const lifecycle = await s3.send(new GetBucketLifecycleConfigurationCommand({ Bucket: films }));
  const theirs = {
    ID: 'theirs',
    Status: 'Enabled',
    Filter: { Prefix: 'tmp/' },
    Expiration: { Days: 1 },
  } as const;
  // S3 takes old and new forms only apart.
  const Rules = lifecycle.Rules!.map(({ Prefix, ...each }) => ({
    ...each,
    Filter: each.Filter ?? { Prefix },
  }));
  // This call replaces the whole list of rules, so the ones just read are sent along with the
  // foreign one.
  await s3.send(
    new PutBucketLifecycleConfigurationCommand({
      Bucket: films,
      LifecycleConfiguration: { Rules: [...Rules, theirs] },
    }),
  );
  // The first confirmation is turned down because the rules have changed, and the second one
  // saves. What was typed must survive that, so no field is filled in again.
  await confirmReview(dialog);
  await page.getByText('changed elsewhere meanwhile').first().waitFor();
  await untilTold(page, 'Lifecycle rules updated', confirmReview(dialog));
  const saved = await s3.send(new GetBucketLifecycleConfigurationCommand({ Bucket: films }));
  expect(saved.Rules).toEqual([...Rules, theirs, expect.objectContaining({ ID: 'drafts' })]);

  await dialog.getByRole('tab', { name: 'Notifications' }).click();
  await press(dialog, 'Add Notification');
  const notification = dialog.getByRole('form', { name: 'New Notification' });
  const functionOf = (FunctionName: string) => makeFunction(s3, { FunctionName, bucket: films });
  const [mine, foreign] = [await functionOf('mine'), await functionOf('theirs')];
  await fill(notification, 'ARN *', mine);
  await fill(notification, 'Prefix Filter', 'drafts/');
  // The metadata belongs to this one response. It would spoil the comparison at the end and is no
  // part of the configuration that is sent back.
  const { $metadata: _, ...found } = await s3.send(
    new GetBucketNotificationConfigurationCommand({ Bucket: films }),
  );
  const trigger = {
    Id: 'theirs',
    LambdaFunctionArn: foreign,
    Events: ['s3:ObjectRestore:*'],
  } as const;
  // The events are copied into a new array because the constant above holds a read-only tuple,
  // which the type of the command does not accept.
  const LambdaFunctionConfigurations = [
    ...found.LambdaFunctionConfigurations!,
    { ...trigger, Events: [...trigger.Events] },
  ];
  // S3 replaces the whole notification configuration, hence the spread of what was found. Skipping
  // the validation keeps S3 from checking the destinations in it.
  await s3.send(
    new PutBucketNotificationConfigurationCommand({
      Bucket: films,
      SkipDestinationValidation: true,
      NotificationConfiguration: { ...found, LambdaFunctionConfigurations },
    }),
  );
  await untilTold(page, 'Notification added', press(notification, 'Add Notification'));
  const { $metadata: __, ...now } = await s3.send(
    new GetBucketNotificationConfigurationCommand({ Bucket: films }),
  );
  expect(now).toEqual({
    ...found,
    LambdaFunctionConfigurations: [
      ...LambdaFunctionConfigurations,
      expect.objectContaining({ LambdaFunctionArn: mine }),
    ],
  });
});

it('two servers with a bucket of one name each show and keep their own settings', async () => {
  await using other = await startLocalAws();
  const Bucket = 'backup';
  // The names first and second become the IDs of the rules, which is how the two otherwise equal
  // buckets can be told apart on screen.
  for (const [ID, server] of Object.entries({ first: aws, second: other })) {
    const rule = { ID, Status: 'Enabled', Filter: { Prefix: '' }, Expiration: { Days: 1 } } as const;
    await server.client().send(new CreateBucketCommand({ Bucket }));
    await server
      .client()
      .send(
        new PutBucketLifecycleConfigurationCommand({ Bucket, LifecycleConfiguration: { Rules: [rule] } }),
      );
  }
  const idsOf = async (server: LocalAws) => {
    const { Rules } = await server.client().send(new GetBucketLifecycleConfigurationCommand({ Bucket }));
    return Rules!.map(({ ID }) => ID);
  };

  await using app = await launchApp();
  const { page } = app;
  // Both buckets start with one rule, so the count of 1 would also fit the settings of the wrong
  // server. The edit button named after the existing rule tells which server is shown.
  const addRule = async (existing: string, added: string) => {
    await select(page, Bucket);
    const dialog = await open(page, 'Settings');
    await dialog.getByRole('tab', { name: 'Lifecycle' }).click();
    await dialog.getByText('Lifecycle Rules (1)').waitFor();
    await dialog.getByRole('button', { name: `Edit lifecycle rule ${existing}` }).waitFor();
    await press(dialog, 'Add Rule');
    const form = dialog.getByRole('form', { name: 'New Rule' });
    await fill(form, 'Rule ID *', added);
    await form.getByLabel('Expire after').first().fill('3');
    await press(form, 'Add Rule');
    await confirmReview(dialog);
    await dialog.getByText('Lifecycle Rules (2)').waitFor();
    await press(dialog, 'Close');
  };
  await connect(page, aws);
  await page.getByRole('button', { name: 'Show everything' }).click();
  await addRule('first', 'third');
  await connect(page, other);
  await addRule('second', 'fourth');
  // The IDs are read from the servers themselves, so a rule saved to the wrong one would be
  // missing in one list and surplus in the other.
  expect([await idsOf(aws), await idsOf(other)]).toEqual([
    ['first', 'third'],
    ['second', 'fourth'],
  ]);
});
