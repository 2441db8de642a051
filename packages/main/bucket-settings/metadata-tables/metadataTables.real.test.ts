/*
 * Sends the requests for metadata tables through the session's api to an AWS test server and
 * checks both the replies and the XML that arrives. The answer called tables plays S3's part with
 * a single piece of state, annotationTable: undefined means no tables at all, '' means tables
 * without one of annotations, and other text is the configuration last sent. That state, the
 * recorded bodies and the session start anew before each test, while the server is shared.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { errorReply } from '../../../../test/aws/awsError.ts';
import type { Answer } from '../../../../test/aws/index.ts';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { TestBucketSettings } from '../testBucketSettings.ts';

const bucketName = 'photos';
const confirmed = { bucketName, confirm: true };
const roleArn = 'arn:aws:iam::123456789012:role/notes';
const on = '<ConfigurationState>ENABLED</ConfigurationState>';
const off = '<ConfigurationState>DISABLED</ConfigurationState>';

/** What S3 was sent for the table of annotations; nothing without tables. */
let annotationTable: string | undefined;
/** The bodies of the changes. */
let sent: string[];
/** Keeps of a bucket's tables what these tests look at. */
const tables: Answer = {
  match: { operation: /BucketMetadata/ },
  reply(request, body) {
    const { method } = request;
    // Creating tables twice is a conflict. The test of lost answers needs this, as a further try
    // then meets the tables of the first.
    if (method === 'POST' && annotationTable !== undefined)
      return errorReply(request, { status: 409, code: 'Conflict' });
    // Reading or updating needs tables, so a test that updates must create them first.
    if (method !== 'POST' && annotationTable === undefined)
      return errorReply(request, { status: 404, code: 'NoSuchMetadataConfiguration' });
    if (method !== 'GET') {
      // Drops the XML declaration and the namespaces, so that bodies can be compared as plain
      // text.
      sent.push(body.replace(/^<\?.*?\?>| xmlns="[^"]*"/g, ''));
      // Keeps what stands inside the annotation element, such as the state and the role. A body
      // without that element leaves '', which still counts as having tables.
      annotationTable = /<AnnotationTableConfiguration.*?>(.*)<\/Ann/.exec(body)?.[1] ?? '';
      return new Response();
    }
    // Goes into the answer below only if annotationTable has text; '' prints nothing, so the table
    // is then absent.
    const annotations = `<AnnotationTableConfigurationResult>${annotationTable}<TableName>notes</TableName></AnnotationTableConfigurationResult>`;
    return new Response(`<GetBucketMetadataConfigurationResult><MetadataConfigurationResult>
      <DestinationResult><TableNamespace>b_photos</TableNamespace></DestinationResult>
      <InventoryTableConfigurationResult>${on}<TableName>inventory</TableName>
        <Error><ErrorCode>Late</ErrorCode><ErrorMessage>Wait</ErrorMessage></Error></InventoryTableConfigurationResult>
      <JournalTableConfigurationResult><TableName>journal</TableName></JournalTableConfigurationResult>
      ${annotationTable && annotations}</MetadataConfigurationResult></GetBucketMetadataConfigurationResult>`);
  },
};
/**
 * What metadataStatus makes of the fixed part of that answer: the two parts of the error are
 * joined, and the journal has no state.
 */
const status = {
  configured: true,
  namespace: 'b_photos',
  inventoryTable: { name: 'inventory', state: 'ENABLED', error: 'Late: Wait' },
  journalTable: { name: 'journal' },
};
/**
 * These look only for namespace and table; metadataQueries.test.ts checks the whole text.
 */
const query = expect.stringContaining('"b_photos"."inventory"');
const annotationQuery = expect.stringContaining('"b_photos"."notes"');
const annotationJournalQuery = expect.stringContaining('"b_photos"."journal"');

let session: TestBucketSettings;
const aws = await startAwsForTests({ answers: [tables] });
beforeEach(() => {
  annotationTable = undefined;
  sent = [];
  session = new TestBucketSettings(aws.credentials);
});
afterEach(() => session[Symbol.dispose]());

test('lets AWS keep tables about a bucket, with the annotations as wished', async () => {
  const { api } = session;
  // The server answers 404 here, which has to come out as a success without tables.
  expect(await api.getS3MetadataStatus({ bucketName })).toEqual({
    success: true,
    status: { configured: false },
  });
  // There are no annotation queries yet. toEqual passes over undefined properties, so they need no
  // mention.
  expect(await api.enableS3Metadata(confirmed)).toEqual({ success: true, status, query });
  // The spaces around the role must be gone from what is sent and from the status.
  const change = { ...confirmed, enabled: true, roleArn: ` ${roleArn} ` };
  const withAnnotations = (state: string, role?: string) => ({
    ...status,
    annotationTable: { name: 'notes', state, role },
  });
  const enabled = {
    success: true,
    status: withAnnotations('ENABLED', roleArn),
    query,
    annotationQuery,
    annotationJournalQuery,
  };
  expect(await api.updateS3MetadataAnnotationTable(change)).toEqual(enabled);
  // The key reaches the query as an SQL string, with its quote doubled.
  expect(await api.getS3MetadataStatus({ bucketName, annotationKey: "Ada's" })).toEqual({
    ...enabled,
    annotationQuery: expect.stringContaining("'Ada''s'"),
  });
  // The change still carries the role, but a table that is switched off is sent without one.
  expect(await api.updateS3MetadataAnnotationTable({ ...change, enabled: false })).toEqual({
    success: true,
    status: withAnnotations('DISABLED'),
    query,
  });
  const journal = '<RecordExpiration><Expiration>ENABLED</Expiration><Days>30</Days></RecordExpiration>';
  // Only changes are recorded, not looks, so these are the three changes in order.
  expect(sent).toEqual([
    `<MetadataConfiguration><JournalTableConfiguration>${journal}</JournalTableConfiguration>` +
      `<InventoryTableConfiguration>${on}</InventoryTableConfiguration></MetadataConfiguration>`,
    `<AnnotationTableConfiguration>${on}<Role>${roleArn}</Role></AnnotationTableConfiguration>`,
    `<AnnotationTableConfiguration>${off}</AnnotationTableConfiguration>`,
  ]);
});

test('says that a change was made when only the look afterwards fails', async () => {
  // The change itself goes through; just the read after it is refused, and its message ends up in
  // the warning.
  aws.fault('GetBucketMetadataConfiguration', { status: 403, code: 'AccessDenied', message: 'No right' });
  const made = {
    success: true,
    status: { configured: true },
    warning: 'S3 has made the change, but how the tables stand now could not be read: No right',
  };
  expect(await session.api.enableS3Metadata({ ...confirmed, annotationTable: {} })).toEqual(made);
  // Shows that the change did reach the server, and that {} asks for the annotation table without
  // a role.
  expect(annotationTable).toBe(on);
  expect(await session.api.updateS3MetadataAnnotationTable({ ...confirmed, enabled: false })).toEqual(made);
});

test('takes a change whose answer was lost for made, and no other', async () => {
  // The server makes the tables, but its reply is cut. The look then finds them as wanted, so the
  // request succeeds.
  aws.fault('CreateBucketMetadataConfiguration', { cutReplyAfter: 0, times: 1 });
  expect(await session.api.enableS3Metadata(confirmed)).toEqual({ success: true, status, query });
  // These tables have none of annotations.
  aws.fault('CreateBucketMetadataConfiguration', { cutRequestAfter: 0, times: 1 });
  // Now the request is cut, and a further try meets the tables from above. The look finds no
  // annotation table, whose state is thus not ENABLED, so the conflict stands.
  expect(await session.api.enableS3Metadata({ ...confirmed, annotationTable: {} })).toEqual({
    success: false,
    code: 'Conflict',
    error: 'Conflict',
  });
});

test('says so, too, when somebody else signs in during that look', async () => {
  const look = 'GetBucketMetadataConfiguration';
  const bob = { accessKeyId: 'AKIASOMEBODYELSE0000', secretAccessKey: 'other' };
  // The sign-in falls between the change and the end of the look. The tables exist by then, so the
  // reply must stay a success with a warning.
  aws.fault(look, { meanwhile: () => session.signIn(bob) });
  expect(await session.api.enableS3Metadata(confirmed)).toEqual({
    success: true,
    status: { configured: true },
    warning: expect.stringContaining('Connection changed'),
  });
});

test('does not take a failed look for a bucket without tables', async () => {
  const { api } = session;
  const missing = { status: 404, code: 'NoSuchBucket', message: 'No such bucket' };
  // A 404 like that for missing tables; only the code tells them apart, which is what hasNoTables
  // goes by.
  aws.fault({}, missing);
  const failed = { success: false, code: 'NoSuchBucket', error: 'No such bucket' };
  expect(await api.getS3MetadataStatus({ bucketName })).toEqual(failed);
  expect(await api.updateS3MetadataAnnotationTable({ ...confirmed, enabled: true })).toEqual(failed);
});

test('says what a refused change of the annotation table needs', async () => {
  const change = () => session.api.updateS3MetadataAnnotationTable({ ...confirmed, enabled: true });
  // No tables were created in this test, so the server refuses the update with 404.
  expect(await change()).toMatchObject({
    code: 'NoSuchMetadataConfiguration',
    error: expect.stringContaining('not enabled on this bucket'),
  });
  aws.fault({}, { status: 403, code: 'AccessDenied', message: 'No right' });
  // The end of the pattern makes sure that AWS's own message is kept after the advice.
  expect(await change()).toMatchObject({
    code: 'AccessDenied',
    error: expect.stringMatching(/iam:PassRole on that role\. AWS: No right$/),
  });
});

test('sends nothing that is wrong, unconfirmed or for a compatible server', async () => {
  const { api } = session;
  const change = { ...confirmed, enabled: false };
  // Each request breaks one rule and is otherwise valid. A role of one space is refused because
  // only an empty or missing one counts as none, and the last role is refused although a table
  // that is switched off would be sent without it.
  const refusals = [
    [api.getS3MetadataStatus({ bucketName: 'a/b' }), 'InvalidParameter'],
    [api.getS3MetadataStatus({ bucketName, annotationKey: '' }), 'InvalidParameter'],
    [api.getS3MetadataStatus({ bucketName, annotationKey: 'a'.repeat(1025) }), 'InvalidParameter'],
    [api.enableS3Metadata({ ...confirmed, confirm: 'true' as never }), 'CONFIRMATION_REQUIRED'],
    [api.enableS3Metadata({ ...confirmed, annotationTable: { roleArn: ' ' } }), 'InvalidParameter'],
    [api.updateS3MetadataAnnotationTable({ ...change, confirm: false }), 'CONFIRMATION_REQUIRED'],
    [api.updateS3MetadataAnnotationTable({ ...change, enabled: 'no' as never }), 'InvalidParameter'],
    [api.updateS3MetadataAnnotationTable({ ...change, roleArn: `${roleArn}\n<` }), 'InvalidParameter'],
  ] as const;
  for (const [reply, code] of refusals) expect(await reply).toMatchObject({ success: false, code });
  // With an endpoint the same keys count as a compatible server, where even a valid, confirmed
  // request is refused.
  session.signIn(aws.credentials, aws.endpoint);
  expect(await api.enableS3Metadata(confirmed)).toMatchObject({ code: 'UNSUPPORTED_ENDPOINT' });
  // Covers all requests above: each refusal came before anything was sent.
  expect(aws.requests()).toEqual([]);
});
