/*
 * Changes one setting of a bucket after another through the app's api and compares all of the
 * bucket's settings with what S3 held before. Each entry of the table pairs a change, made in the
 * window, with the text edits that it should cause in S3's own answer. The expected settings are
 * carried from one change to the next, so a change that disturbs an earlier one is noticed. A
 * second test runs the same changes under a read-only profile and expects them to be refused.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, expect, it } from 'vitest';
import { startAwsForTests } from '../support/awsForTests.ts';
import { furnishBucket, readSettings } from '../support/furnishBucket.ts';
import { launchApp } from '../support/launchApp.ts';
import { temporaryFolder } from '../support/temporaryFolder.ts';

const films = { bucketName: 'films' };
const aws = await startAwsForTests();
const signedIn = { ...aws.env, CORVANE_DEMO_SESSION: '1' };

// Both tests start from the same furnished bucket, whatever the one before has left behind.
beforeEach(async () => {
  await aws.erase();
  await furnishBucket(aws.client(), films.bucketName);
});

interface Change {
  /** The word that asks S3 for the setting. */
  setting: string;
  /** Runs in the window. */
  make: (bucket: typeof films) => Promise<{ success: boolean }>;
  /** What of S3's own XML is another text afterwards. All the rest is what it was. */
  edits: [before: string | RegExp, after: string][];
}

/**
 * The order counts: the first test applies the entries from top to bottom to the same bucket.
 * Playwright sends each make to the window as source text, so it can use its argument and the
 * window's api, but no variable or import of this module.
 */
const changes: Record<string, Change> = {
  'a lifecycle rule more': {
    setting: 'lifecycle',
    async make(bucket) {
      const read = await api.getBucketLifecycleConfiguration(bucket);
      if (!read.success) return read;
      const added = { id: 'drafts', filter: { prefix: 'drafts/' }, expiration: { days: 3 } };
      // The rules as they were read go along as seen, next to the full new list. The list replaces
      // what is there, so leaving out the old rules would delete them.
      return api.putBucketLifecycleConfiguration({
        ...bucket,
        seen: read.rules,
        rules: [...read.rules, added],
      });
    },
    edits: [
      // S3 takes old and new forms only apart.
      ['<Prefix>old/</Prefix>', '<Filter><Prefix>old/</Prefix></Filter>'],
      [
        '</LifecycleConfiguration>',
        '<Rule><Status>Enabled</Status><Expiration><Days>3</Days></Expiration><ID>drafts</ID><Filter><Prefix>drafts/</Prefix></Filter></Rule></LifecycleConfiguration>',
      ],
    ],
  },
  'another queue for events': {
    setting: 'notification',
    // Queues alone are given in the new configuration, while the edits below expect that nothing
    // else in the answer changes.
    async make(bucket) {
      const read = await api.getBucketNotificationConfiguration(bucket);
      if (!read.success) return read;
      const added = {
        id: 'restored',
        queueArn: 'arn:aws:sqs:us-east-1:123456789012:restored',
        events: ['s3:ObjectRestore:Completed'],
      };
      // Added at the end, behind the queue "gone", which is where the edit puts it: $1 repeats the
      // matched end of that queue and the new one follows.
      const queueConfigurations = [...read.queueConfigurations, added];
      return api.putBucketNotificationConfiguration({
        ...bucket,
        seen: read,
        configuration: { queueConfigurations },
      });
    },
    edits: [
      [
        /(<Id>gone<\/Id><\/QueueConfiguration>)/,
        '$1<QueueConfiguration><Queue>arn:aws:sqs:us-east-1:123456789012:restored</Queue><Event>s3:ObjectRestore:Completed</Event><Id>restored</Id></QueueConfiguration>',
      ],
    ],
  },
  'a pause of a copy': {
    setting: 'replication',
    async make(bucket) {
      const read = await api.getBucketReplication(bucket);
      // A failure without a code satisfies neither test, so a bucket that lacks the replication
      // cannot pass unnoticed.
      if (!read.success || !read.role) return { success: false };
      const { role, rules } = read;
      // Disables each rule and keeps its other fields. The edit replaces a single status.
      const paused = rules.map((rule) => ({ ...rule, status: 'Disabled' as const }));
      return api.putBucketReplication({ ...bucket, role, seen: rules, rules: paused });
    },
    edits: [['<Rule><Status>Enabled</Status>', '<Rule><Status>Disabled</Status>']],
  },
  'another folder for the logs': {
    setting: 'logging',
    // The new prefix comes with a wish to let S3 write to the log bucket. It may do so already,
    // and the first test checks that the policy there stays as it is.
    make: (bucket) =>
      api.putBucketLogging({
        ...bucket,
        logging: { targetBucket: 'films-logs', targetPrefix: 'requests/' },
        grantDeliveryPermission: true,
        confirmDeliveryPermission: true,
      }),
    edits: [['<TargetPrefix>films/</TargetPrefix>', '<TargetPrefix>requests/</TargetPrefix>']],
  },
  'a daily inventory': {
    setting: 'inventory',
    async make(bucket) {
      const read = await api.listBucketInventoryConfigurations(bucket);
      // After a failed read, or with no inventory, weekly is undefined and the next line gives up.
      const [weekly] = read.success ? read.configurations : [];
      if (!weekly?.destination) return { success: false };
      const { id, destination } = weekly;
      const schedule = { frequency: 'Daily' as const };
      // The destination is named again because the check above narrows its type, and a spread of
      // the whole object would not carry that along.
      const configuration = { ...weekly, destination, schedule };
      return api.putBucketInventoryConfiguration({ ...bucket, id, configuration });
    },
    edits: [['<Frequency>Weekly</Frequency>', '<Frequency>Daily</Frequency>']],
  },
  'a later archive': {
    setting: 'intelligent-tiering',
    async make(bucket) {
      const read = await api.listBucketIntelligentTieringConfigurations(bucket);
      const [rare] = read.success ? read.configurations : [];
      if (!rare) return { success: false };
      // The tierings are replaced as a whole, so the 90 days become 180 and no second tier is
      // added.
      const configuration = { ...rare, tierings: [{ accessTier: 'ARCHIVE_ACCESS' as const, days: 180 }] };
      return api.putBucketIntelligentTieringConfiguration({ ...bucket, id: rare.id, configuration });
    },
    edits: [['<Days>90</Days>', '<Days>180</Days>']],
  },
  'a longer retention': {
    setting: 'object-lock',
    make: (bucket) =>
      api.putObjectLockConfiguration({
        ...bucket,
        configuration: { rule: { defaultRetention: { mode: 'GOVERNANCE', days: 7 } } },
      }),
    edits: [['<Days>1</Days>', '<Days>7</Days>']],
  },
  'one more page that may read': {
    setting: 'cors',
    // The new rule goes last, so its XML is expected right before the closing tag.
    async make(bucket) {
      const read = await api.getBucketCors(bucket);
      if (!read.success) return read;
      const added = { AllowedMethods: ['GET'], AllowedOrigins: ['https://example.org'] };
      return api.putBucketCors({ ...bucket, rules: [...read.rules, added], seen: read.rules });
    },
    edits: [
      [
        '</CORSConfiguration>',
        '<CORSRule><AllowedMethod>GET</AllowedMethod><AllowedOrigin>https://example.org</AllowedOrigin></CORSRule></CORSConfiguration>',
      ],
    ],
  },
  'a policy with a name': {
    setting: 'policy',
    async make(bucket) {
      const read = await api.getBucketPolicy(bucket);
      if (!read.success || !read.policy) return { success: false };
      // Replaces the first brace only, so the Id lands in the outermost object: {"Version"...
      // becomes {"Id":"films","Version"... The edit does the same to the expected text.
      return api.putBucketPolicy({
        ...bucket,
        policy: read.policy.replace('{', '{"Id":"films",'),
        seen: read.policy,
      });
    },
    edits: [['{', '{"Id":"films",']],
  },
  'public policies': {
    setting: 'publicAccessBlock',
    async make(bucket) {
      const read = await api.getPublicAccessBlock(bucket);
      if (!read.success) return read;
      return api.putPublicAccessBlock({
        ...bucket,
        config: { ...read.config, BlockPublicPolicy: false },
        seen: read.config,
      });
    },
    edits: [['<BlockPublicPolicy>true', '<BlockPublicPolicy>false']],
  },
  'ACLs with an effect': {
    setting: 'ownershipControls',
    // Must come before the change of the ACL below, since S3 refuses new ACLs as long as the
    // bucket owner is enforced.
    make: (bucket) => api.enableBucketAcls({ ...bucket, confirm: true }),
    edits: [['BucketOwnerEnforced', 'BucketOwnerPreferred']],
  },
  'a right for what writes logs': {
    setting: 'acl',
    async make(bucket) {
      const read = await api.getBucketAcl(bucket);
      if (!read.success) return read;
      const uri = 'http://acs.amazonaws.com/groups/s3/LogDelivery';
      const added = { grantee: { type: 'Group' as const, uri }, permission: 'READ' };
      // The grants that were read are sent along with the new one, because S3 replaces the whole
      // list.
      return api.putBucketAcl({
        ...bucket,
        acl: { grants: [...read.acl.grants, added] },
        seen: read.acl.grants,
      });
    },
    edits: [
      [
        '</AccessControlList>',
        '<Grant><Grantee xmlns:xsi="http://www.w3.org/2001/XMLSchema-instance" xsi:type="Group"><URI>http://acs.amazonaws.com/groups/s3/LogDelivery</URI></Grantee><Permission>READ</Permission></Grant></AccessControlList>',
      ],
    ],
  },
};

it('users change one setting after another, and all that others have set up there stays', async () => {
  await using app = await launchApp({ env: signedIn });
  // Read before the changes, to be compared once they are all done.
  const { policy } = await readSettings(aws.client(), 'films-logs');
  let settings = await readSettings(aws.client(), films.bucketName);
  for (const [name, { setting, make, edits }] of Object.entries(changes)) {
    // The name is the message of a failure, which tells which of the changes broke.
    expect(await app.page.evaluate(make, films), name).toMatchObject({ success: true });
    // The edits build on each other, and a plain text replaces just its first match. For the
    // lifecycle, the old prefix is wrapped first and then the new rule is put before the closing
    // tag.
    const edited = edits.reduce((text, [before, after]) => text.replace(before, after), settings[setting]!);
    // An edit that finds nothing would leave the text as it was, and a change without effect could
    // pass.
    expect(edited, name).not.toBe(settings[setting]);
    settings = { ...settings, [setting]: edited };
    // Compares all the settings, not just the changed one.
    expect(await readSettings(aws.client(), films.bucketName), name).toEqual(settings);
  }
  // S3 could write logs there before.
  expect((await readSettings(aws.client(), 'films-logs')).policy).toBe(policy);
});

it('with a read-only profile no change reaches S3', async () => {
  const userDataDir = temporaryFolder();
  // Put into the user data folder before the app starts, so the profile "demo" is read-only from
  // the beginning.
  const guards = { profileGuards: { demo: { readOnly: true, explicit: true } } };
  writeFileSync(join(userDataDir, 'zavu-2026-workbench.json'), JSON.stringify(guards));
  await using app = await launchApp({ userDataDir, env: signedIn });
  // Some changes read the setting first and give back a failed read, so the code can match only if
  // reading still works and the write is what is refused.
  for (const { make } of Object.values(changes))
    expect(await app.page.evaluate(make, films)).toMatchObject({ code: 'READ_ONLY_PROFILE' });
  // The refusal alone is not enough: the server must not have seen a request that could write
  // either.
  expect(aws.requests().filter(({ method }) => method !== 'GET' && method !== 'HEAD')).toEqual([]);
});
