/*
 * Drives the session's lifecycle calls against a test S3 server, and checks that a change loses
 * nothing: not what others changed meanwhile, not what the client cannot read, and not the earlier
 * list when a server keeps something else. A save sends the list as it was read beside the new
 * one, and is refused if the bucket has other rules by then, unless those are the new ones
 * already. Each test gets a fresh session. `answered` and `answersLeft` replace what a read is
 * answered with, and aws.fault disturbs single calls.
 */
import {
  GetBucketLifecycleConfigurationCommand,
  PutBucketLifecycleConfigurationCommand,
  type LifecycleRule as S3Rule,
  type TransitionDefaultMinimumObjectSize,
} from '@aws-sdk/client-s3';
import type { LifecycleRule } from '@corvane/bridge/bucket-settings/lifecycle.ts';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { TestBucketSettings } from '../testBucketSettings.ts';

const films = { bucketName: 'films' };
const Bucket = 'films';
let session: TestBucketSettings;
/** What a server answers with when it is asked for the rules, in place of them. */
let answered: string | undefined;
/** How often. */
let answersLeft: number;

const aws = await startAwsForTests({
  bucket: { Bucket },
  answers: [
    {
      // Asks for undefined and not for any falsy value, because an empty text is an answer too: a
      // 204 without a body.
      match: ({ operation }) => operation === 'GetBucketLifecycleConfiguration' && answered !== undefined,
      reply() {
        const reply = answered ? new Response(answered) : new Response(null, { status: 204 });
        // After the last replaced answer, reads get the bucket's real rules again.
        if (--answersLeft === 0) answered = undefined;
        return reply;
      },
    },
  ],
});
beforeEach(() => {
  answered = undefined;
  // Infinity less one is still Infinity, so a replaced answer stays until the test takes it back
  // or sets a count.
  answersLeft = Number.POSITIVE_INFINITY;
  session = new TestBucketSettings(aws.credentials);
});
afterEach(() => session[Symbol.dispose]());
/**
 * Given an endpoint, the session treats the server as a compatible one and not as AWS. The session
 * from beforeEach is disposed of first, as afterEach only sees the new one.
 */
function signInToCompatibleServer() {
  session[Symbol.dispose]();
  session = new TestBucketSettings(aws.credentials, aws.endpoint);
}

/**
 * Writes past the session, as somebody else with access to the bucket would.
 */
const setRules = (Rules: S3Rule[], smallest?: TransitionDefaultMinimumObjectSize) =>
  aws.client().send(
    new PutBucketLifecycleConfigurationCommand({
      Bucket,
      LifecycleConfiguration: { Rules },
      TransitionDefaultMinimumObjectSize: smallest,
    }),
  );
/**
 * Also goes past the session. A failed read gives the name of its error, so that a test can expect
 * 'NoSuchLifecycleConfiguration' like any other value.
 */
const rulesNow = async () => {
  const read = new GetBucketLifecycleConfigurationCommand({ Bucket });
  return await aws
    .client()
    .send(read)
    .then(
      ({ Rules }) => Rules,
      ({ name }) => name,
    );
};
/** What the window has read, to begin a change with. */
async function readRules(): Promise<LifecycleRule[]> {
  const reply = await session.api.getBucketLifecycleConfiguration(films);
  // A failed read ends the test here, and cannot pass for a bucket without rules.
  if (!reply.success) throw new Error(reply.error);
  return reply.rules;
}
const save = (seen: LifecycleRule[], rules: LifecycleRule[]) =>
  session.api.putBucketLifecycleConfiguration({ ...films, seen, rules });

const Status = 'Enabled';
const Expiration = { Days: 30 };
const logs: S3Rule = { ID: 'logs', Status, Filter: { Prefix: 'logs/' }, Expiration };
const drafts: S3Rule = { ID: 'drafts', Status, Filter: { Prefix: 'drafts/' }, Expiration };
const notTheRules = { code: 'InvalidResponse', error: 'The server did not answer with lifecycle rules.' };
/**
 * Written in the form that the window uses, while the two rules above are in S3's. On the server
 * it has the ID "large" and the filter ObjectSizeGreaterThan.
 */
const large: LifecycleRule = {
  id: 'large',
  filter: { objectSizeGreaterThan: 1_000_000_000 },
  expiration: { days: 30 },
};

test('a new rule leaves all others as they are, and the size from which on objects are moved', async () => {
  // Full of values that are falsy in JavaScript and easily lost on the way: an empty prefix, empty
  // tag values, a size of 0 and a transition after 0 days. All must come back.
  const kept: S3Rule[] = [
    {
      ID: 'archive',
      Status,
      Filter: {
        And: {
          Prefix: '',
          Tags: [
            { Key: 'kind', Value: 'raw' },
            { Key: 'done', Value: '' },
          ],
          ObjectSizeGreaterThan: 0,
          ObjectSizeLessThan: 5_000_000_000,
        },
      },
      Transitions: [
        { Days: 0, StorageClass: 'INTELLIGENT_TIERING' },
        { Days: 90, StorageClass: 'DEEP_ARCHIVE' },
      ],
      NoncurrentVersionTransitions: [
        { NoncurrentDays: 30, NewerNoncurrentVersions: 3, StorageClass: 'GLACIER' },
      ],
      NoncurrentVersionExpiration: { NoncurrentDays: 365, NewerNoncurrentVersions: 5 },
    },
    {
      ID: 'halves',
      Status,
      Filter: { Tag: { Key: 'half', Value: '' } },
      Expiration: { ExpiredObjectDeleteMarker: true },
    },
  ];
  // Set with a prefix of the old form, which the save turns into a filter. That it is disabled,
  // and ends on a date, must stay.
  const old = { ID: 'old', Status: 'Disabled' as const, Expiration: { Date: new Date('2030-01-01') } };
  await setRules([...kept, { ...old, Prefix: 'old/' }], 'varies_by_storage_class');

  const seen = await readRules();
  expect(await save(seen, [...seen, large])).toEqual({ success: true });
  // The window's lists do not contain the default minimum size. It can only still be there because
  // the save carried it over from the bucket.
  expect(await aws.client().send(new GetBucketLifecycleConfigurationCommand({ Bucket }))).toMatchObject({
    TransitionDefaultMinimumObjectSize: 'varies_by_storage_class',
    Rules: [
      ...kept,
      { ...old, Filter: { Prefix: 'old/' } },
      { ID: 'large', Status, Filter: { ObjectSizeGreaterThan: 1_000_000_000 }, Expiration },
    ],
  });
});

test('a rule that somebody else has removed stays removed', async () => {
  await setRules([logs, drafts]);
  const seen = await readRules();
  // `seen` still holds the logs rule. Writing a list made from it would bring back what was just
  // removed.
  await setRules([drafts]);
  const changed = {
    success: false,
    code: 'SettingsChanged',
    error: expect.stringContaining('lifecycle rules'),
  };
  expect(await save(seen, [...seen, large])).toEqual(changed);
  expect(await session.api.deleteBucketLifecycle({ ...films, seen })).toEqual(changed);
  expect(await rulesNow()).toEqual([drafts]);
});

test('rules that the bucket has already count as saved, whatever ids S3 has given them', async () => {
  const tags = ['raw', 'done'].map((key) => ({ key, value: '' }));
  // Has no id, so the one in the bucket comes from the server and cannot be compared with anything
  // here.
  const nameless = { filter: { and: { tags } }, expiration: { days: 30 } };
  const sorted = { ...nameless, filter: { and: { tags: tags.toReversed() } } };
  expect(await save([], [nameless, large])).toEqual({ success: true });
  // The empty `seen` is out of date by now, but the bucket already has these rules, in another
  // order and with their tags the other way round. That counts as saved without a second write,
  // hence the one request below.
  expect(await save([], [large, sorted])).toEqual({ success: true });
  expect(aws.requests('PutBucketLifecycleConfiguration')).toHaveLength(1);
  // Another id is another rule.
  const seen = await readRules();
  expect(await save(seen, [nameless, { ...large, id: 'larger' }])).toEqual({ success: true });
  expect(await rulesNow()).toMatchObject([{}, { ID: 'larger' }]);
});

test('the last rule goes with the whole configuration, and a bucket without one has no rules', async () => {
  await setRules([logs]);
  expect(await session.api.deleteBucketLifecycle({ ...films, seen: await readRules() })).toEqual({
    success: true,
  });
  // S3 answers with an error where there is no configuration, and the session makes an empty list
  // of it.
  expect(await rulesNow()).toBe('NoSuchLifecycleConfiguration');
  expect(await readRules()).toEqual([]);
  // Nothing is left to delete, so this succeeds without a request, and the count stays at one.
  expect(await session.api.deleteBucketLifecycle({ ...films, seen: [] })).toEqual({ success: true });
  expect(aws.requests('DeleteBucketLifecycle')).toHaveLength(1);
});

// The first row lets the read fail; the others answer it successfully with something that is not a
// lifecycle configuration.
test.each([
  ['failed', undefined, { code: 'AccessDenied', error: 'Access Denied' }],
  [
    'was answered with a list of objects',
    '<ListBucketResult><Name>films</Name></ListBucketResult>',
    notTheRules,
  ],
  ['was answered with a web page', '<!DOCTYPE html><html><body><p>Sign in</p></body></html>', notTheRules],
])('nothing is written after a read that %s', async (_, answer, failure) => {
  answered = answer;
  if (!answer)
    aws.fault('GetBucketLifecycleConfiguration', {
      status: 403,
      code: 'AccessDenied',
      message: 'Access Denied',
    });
  // Each call must pass on the failure of its read. Taken for an empty list, such an answer would
  // match the empty `seen`, and the write would replace rules that nobody has looked at.
  const failed = { success: false, ...failure };
  expect(await session.api.getBucketLifecycleConfiguration(films)).toEqual(failed);
  expect(await save([], [large])).toEqual(failed);
  expect(await session.api.deleteBucketLifecycle({ ...films, seen: [] })).toEqual(failed);
  expect(aws.requests(({ method }) => method !== 'GET')).toEqual([]);
});

test('a server that has nothing to answer has no rules, and takes the first', async () => {
  signInToCompatibleServer();
  // Some answer to a read must come even here: a 204 with no body, which has to count as no rules.
  answered = '';
  expect(await readRules()).toEqual([]);
  // From then on it has an answer.
  aws.fault('PutBucketLifecycleConfiguration', {
    // Real answers return with the write, so that the save can find its rule when it reads the
    // bucket afterwards.
    meanwhile() {
      answered = undefined;
    },
  });
  expect(await save([], [large])).toEqual({ success: true });
  expect(await rulesNow()).toMatchObject([{ ID: 'large' }]);
});

test.each([
  ['AWS', () => {}],
  ['a compatible server', signInToCompatibleServer],
])(
  'on %s, a write whose answer is lost is not repeated over what somebody else has changed since',
  async (_, signIn) => {
    signIn();
    // The write takes effect, but its answer is cut off, so the client cannot know whether it
    // worked.
    aws.fault('PutBucketLifecycleConfiguration', { times: 1, cutReplyAfter: 0 });
    // `after: 1` spares the read with which the save begins. At the next one, somebody else has
    // replaced the rules.
    aws.fault('GetBucketLifecycleConfiguration', { after: 1, times: 1, meanwhile: () => setRules([drafts]) });
    // The bucket now holds neither the earlier list nor the new one. Sending the write again would
    // wipe out the drafts rule, so the save has to give up.
    expect(await save([], [large])).toMatchObject({ success: false, code: 'SettingsChanged' });
    expect(await rulesNow()).toEqual([drafts]);
  },
);

test('a change counts when only its answers were lost', async () => {
  // Without `times` every answer to these writes is lost, also when one is sent again. Only
  // reading the bucket can show that the change was made.
  aws.fault({ operation: /^(Put|Delete)BucketLifecycle/ }, { cutReplyAfter: 0 });
  expect(await save([], [large])).toEqual({ success: true });
  expect(await session.api.deleteBucketLifecycle({ ...films, seen: await readRules() })).toEqual({
    success: true,
  });
  expect(await readRules()).toEqual([]);
});

test('a bucket can have 1,000 rules, which hold up nothing else, and no more', async () => {
  const rules = Array.from({ length: 1000 }, (_, index) => ({ ...large, id: `large ${index}` }));
  // Counts the processor time of this thread alone, so time spent waiting does not matter.
  const before = process.threadCpuUsage();
  // The first save has 999 rules and the second adds the one left out, which reaches the maximum
  // exactly.
  expect(await save([], rules.slice(1))).toEqual({ success: true });
  expect(await save(await readRules(), rules)).toEqual({ success: true });
  const { user, system } = process.threadCpuUsage(before);
  // In microseconds, most often a tenth of that. What else the machine does is not in it.
  expect(user + system).toBeLessThan(2_000_000);
  // One rule too many, for the save and for the preview of costs, which refuses it in words of its
  // own.
  const tooMany = { ...films, seen: rules, rules: [...rules, large] };
  expect(await session.api.putBucketLifecycleConfiguration(tooMany)).toEqual({
    success: false,
    code: 'RuleLimitExceeded',
    error: 'Too many lifecycle rules (1001). AWS allows a maximum of 1,000 rules per bucket.',
  });
  expect(await session.api.previewLifecycleCost(tooMany)).toEqual({
    success: false,
    code: 'RuleLimitExceeded',
    error: 'AWS allows at most 1,000 lifecycle rules per bucket',
  });
  // Exactly 1,000 rules are within the limit of the preview as well.
  expect(await session.api.previewLifecycleCost({ ...films, rules })).toMatchObject({
    plan: { source: 'unavailable' },
  });
});

test('the costs of no list cannot be told', async () => {
  // The cast gets an object past the type, as the check has to hold for whatever arrives while the
  // program runs.
  expect(await session.api.previewLifecycleCost({ ...films, rules: {} as never })).toEqual({
    success: false,
    code: 'InvalidParameter',
    error: 'rules must be an array',
  });
});

/** The server forgets the size of a rule as it takes it, while the user signs out. */
const forgetSizes = (before: S3Rule[]) =>
  aws.fault('GetBucketLifecycleConfiguration', {
    after: 1,
    times: 1,
    // `after: 1` lets the first read of the save through, so this happens at the one after the
    // write. The rule "large" then has an empty prefix in place of its size, and so would delete
    // from the whole bucket.
    meanwhile() {
      // Not awaited, so that signing out runs beside the rest of the save, which must still be
      // able to put the earlier rules back.
      void session.logOut();
      return setRules([...before, { ID: 'large', Status, Filter: { Prefix: '' }, Expiration }]);
    },
  });

test.each([
  ['goes back', [logs], [logs]],
  ['is none again', [], 'NoSuchLifecycleConfiguration'],
])('where a server forgets a condition, the earlier list %s', async (_, before, after) => {
  signInToCompatibleServer();
  // With no rules before, going back means to delete the configuration, which is why the second
  // row expects the name of an error.
  if (before.length) await setRules(before);
  const seen = await readRules();
  forgetSizes(before);
  // The message must begin with the good news that the earlier rules are back, and then tell what
  // the server did.
  expect(await save(seen, [...seen, large])).toEqual({
    success: false,
    code: 'VerificationFailed',
    error: expect.stringMatching(/^The earlier lifecycle rules were put back\. The server did not keep/),
  });
  expect(await rulesNow()).toEqual(after);
});

test('the earlier list goes back also when somebody else signs in meanwhile', async () => {
  signInToCompatibleServer();
  forgetSizes([]);
  const other = { ...aws.credentials, accessKeyId: 'AKIASOMEBODYELSE' };
  // The other user signs in during the write. Going back must not depend on who is signed in by
  // then.
  aws.fault('PutBucketLifecycleConfiguration', { meanwhile: () => session.signIn(other, aws.endpoint) });
  expect(await save([], [large])).toMatchObject({ success: false, code: 'VerificationFailed' });
  expect(await rulesNow()).toBe('NoSuchLifecycleConfiguration');
});

test('what somebody else has changed right after a save stays', async () => {
  signInToCompatibleServer();
  await setRules([logs, drafts]);
  const seen = await readRules();
  // Neither the earlier list nor the saved one: the drafts rule is gone and another has come.
  const theirs = [logs, { ...logs, ID: 'theirs' }];
  aws.fault('GetBucketLifecycleConfiguration', { after: 1, times: 1, meanwhile: () => setRules(theirs) });
  // The save is told as failed, as its rule is not there. Putting the earlier list back would undo
  // the work of somebody else, so theirs must stay.
  expect(await save(seen, [...seen, large])).toMatchObject({ success: false, code: 'VerificationFailed' });
  expect(await rulesNow()).toEqual(theirs);
});

test('that it cannot go back is told too', async () => {
  signInToCompatibleServer();
  forgetSizes([]);
  // There were no rules before, so going back is a delete, and just that is refused.
  aws.fault('DeleteBucketLifecycle', { status: 403, code: 'AccessDenied', message: 'Access Denied' });
  // The user has to learn both that too much may be deleted now, and the server's reason for not
  // going back.
  expect(await save([], [large])).toMatchObject({
    success: false,
    error: expect.stringMatching(
      /may delete more than they should.* could not be put back \(Access Denied\)/,
    ),
  });
});

test("a server's refusal is answered as it is, and nothing is put back", async () => {
  signInToCompatibleServer();
  await setRules([logs]);
  const seen = await readRules();
  aws.fault('PutBucketLifecycleConfiguration', { status: 400, code: 'InvalidRequest', message: 'No.' });
  // Code and text are the server's own, with no word about earlier rules, since the write changed
  // nothing.
  expect(await save(seen, [...seen, large])).toEqual({
    success: false,
    code: 'InvalidRequest',
    error: 'No.',
  });
  expect(await rulesNow()).toEqual([logs]);
});

test('a rule that says more than the client knows is not written back without it', async () => {
  signInToCompatibleServer();
  // Ceph has it for copies of a bucket elsewhere: without it, the rule deletes the originals.
  answered =
    '<LifecycleConfiguration><Rule><ID>a</ID><Filter><ArchiveZone></ArchiveZone></Filter><Status>Enabled</Status><Expiration><Days>1</Days></Expiration></Rule></LifecycleConfiguration>';
  // Reading still works; only writing the list back is refused, as the rule would lose its
  // ArchiveZone condition.
  const seen = await readRules();
  expect(await save(seen, [...seen, large])).toEqual({
    success: false,
    code: 'UnknownRule',
    error: expect.stringContaining('"ArchiveZone"'),
  });
  expect(aws.requests('PutBucketLifecycleConfiguration')).toEqual([]);
});

test('a prefix that a server answers with beside And is read and sent back within', async () => {
  const tags = '<Tag><Key>done</Key><Value></Value></Tag><Tag><Key>kind</Key><Value>raw</Value></Tag>';
  // As Ceph does.
  answered = `<?xml version="1.0" encoding="UTF-8"?><LifecycleConfiguration xmlns="http://s3.amazonaws.com/doc/2006-03-01/"><Rule><ID>a</ID><Filter><Prefix>a/</Prefix><And>${tags}</And></Filter><Status>Enabled</Status><Expiration><Days>30</Days></Expiration></Rule></LifecycleConfiguration>`;
  const seen = await readRules();
  const and = {
    prefix: 'a/',
    tags: [
      { key: 'done', value: '' },
      { key: 'kind', value: 'raw' },
    ],
  };
  // The prefix has moved into `and`, next to the tags that it stood beside in the answer.
  expect(seen).toMatchObject([{ id: 'a', filter: { and } }]);
  // The replaced answer serves one more read, the one with which the save begins. The check after
  // the write sees the real rules.
  answersLeft = 1;
  expect(await save(seen, [...seen, large])).toEqual({ success: true });
  // Read from what was really written this time, so prefix and tags have both been sent within
  // And.
  expect(await readRules()).toMatchObject([{ id: 'a', filter: { and } }, { id: 'large' }]);
});

test('a change is awaited that S3 tells late: the next one would begin without it', async () => {
  answered =
    '<LifecycleConfiguration><Rule><ID>logs</ID><Filter><Prefix>logs/</Prefix></Filter><Status>Enabled</Status><Expiration><Days>30</Days></Expiration></Rule></LifecycleConfiguration>';
  const seen = await readRules();
  // Before the change, and once after it.
  answersLeft = 2;
  // The save begins with one old answer and gets the other after its write. It must then read
  // again, and neither fail nor report success too early.
  expect(await save(seen, [...seen, large])).toEqual({ success: true });
  // The logs rule was not set on the server before: it got there from the replaced answer, by way
  // of `seen`.
  expect(await readRules()).toMatchObject([{ id: 'logs' }, { id: 'large' }]);
});
