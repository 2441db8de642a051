import { athenaRequests } from '@corvane/bridge/cost/athena.ts';
import { beforeEach, expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { clientOf } from '../../testing/testClient.ts';
import { TestSession } from '../../testing/testSession.ts';
import { registerQueries } from './registerQueries.ts';

/** What Athena was asked, and what it answers to each operation: one answer, or one for each request. */
let asked: [operation: string, input: Record<string, unknown>][] = [];
/**
 * An object answers every request for its operation; an array is used up one entry for each
 * request, so it needs as many entries as there will be calls.
 */
let replies: Record<string, object> = {};

const aws = await startAwsForTests({
  answers: [
    {
      match: { service: 'athena' },
      // Notes the request before answering it. An operation without a prepared reply gets an empty
      // object, which the handlers must cope with.
      reply({ operation = '' }, body) {
        asked.push([operation, JSON.parse(body)]);
        const reply = replies[operation] ?? {};
        return Response.json(Array.isArray(reply) ? reply.shift() : reply);
      },
    },
  ],
});
const region = 'eu-west-1';

/**
 * Gives each test its own session and registry; an endpoint makes it a session with an
 * S3-compatible server.
 */
function signedIn(endpoint?: string) {
  const session = new TestSession(aws.credentials, endpoint);
  registerQueries(session.registry, session);
  return { session, api: clientOf(session.registry, athenaRequests) };
}

beforeEach(() => {
  asked = [];
  replies = {};
});

// Covers paging: tokens are followed, entries without a name are dropped, and a token that comes
// back twice ends the listing with an error.
test('lists all groups of users, and no more than 1,000 catalogs', async () => {
  const { api } = signedIn();
  replies.ListWorkGroups = [
    { WorkGroups: [{ Name: 'primary', State: 'ENABLED' }, {}], NextToken: 'more' },
    { WorkGroups: [{ Name: 'sales', Description: 'For sales' }] },
  ];
  expect(await api.athenaListWorkGroups({ region })).toEqual({
    success: true,
    workGroups: [
      { name: 'primary', state: 'ENABLED' },
      { name: 'sales', description: 'For sales' },
    ],
  });
  expect(asked.map(([, input]) => input)).toEqual([
    { MaxResults: 50 },
    { MaxResults: 50, NextToken: 'more' },
  ]);

  // One object answers every request, so the second page carries the token "same" again. Without
  // the check for repeats this listing would never end.
  replies.ListWorkGroups = { WorkGroups: [{ Name: 'primary' }], NextToken: 'same' };
  expect(await api.athenaListWorkGroups({ region })).toEqual({
    success: false,
    error: 'Athena returned a repeated workgroup pagination token',
    code: 'Error',
  });

  // There are 21 pages on offer, each with one named catalog and one without a name. Reading stops
  // after 20 pages, so 20 catalogs remain and truncated is true.
  replies.ListDataCatalogs = Array.from({ length: 21 }, (_, page) => ({
    DataCatalogsSummary: [{ CatalogName: `catalog ${page}`, Type: 'GLUE' }, {}],
    NextToken: `${page}`,
  }));
  const listed = await api.athenaListDataCatalogs({ region, workGroup: '' });
  expect(listed).toMatchObject({ success: true, truncated: true, catalogs: { length: 20 } });
  replies.ListDataCatalogs = { DataCatalogsSummary: [{ CatalogName: 'AwsDataCatalog' }] };
  expect(await api.athenaListDataCatalogs({ region, workGroup: 'sales' })).toEqual({
    success: true,
    catalogs: [{ name: 'AwsDataCatalog' }],
    truncated: false,
  });
  // A filled group is sent along with the page size.
  expect(asked.at(-1)).toEqual(['ListDataCatalogs', { MaxResults: 50, WorkGroup: 'sales' }]);
});

// The first group has no configuration at all, so enforcement must come out as false and not be
// missing; the second shows where each setting is taken from.
test('reads how a group is set up', async () => {
  const { api } = signedIn();
  replies.GetWorkGroup = [
    { WorkGroup: { Name: 'new' } },
    {
      WorkGroup: {
        Name: 'sales',
        Configuration: {
          ResultConfiguration: { OutputLocation: 's3://results/' },
          EnforceWorkGroupConfiguration: true,
          EngineVersion: { SelectedEngineVersion: 'AUTO' },
        },
      },
    },
  ];
  expect(await api.athenaGetWorkGroup({ region, name: 'new' })).toEqual({
    success: true,
    workGroup: { name: 'new', enforceWorkGroupConfiguration: false },
  });
  expect(await api.athenaGetWorkGroup({ region, name: 'sales' })).toEqual({
    success: true,
    workGroup: {
      name: 'sales',
      resultLocation: 's3://results/',
      enforceWorkGroupConfiguration: true,
      engineVersion: 'AUTO',
    },
  });
});

test('sends a query as it was written, with what it was given', async () => {
  const { api } = signedIn();
  replies.StartQueryExecution = { QueryExecutionId: 'q1' };
  // The spaces and the semicolon must arrive unchanged: the check for an empty query must not trim
  // what is sent.
  const queryString = ' SELECT 1; ';
  expect(await api.athenaStartQuery({ region, queryString, workGroup: '', database: '' })).toEqual({
    success: true,
    queryExecutionId: 'q1',
  });
  const more = { workGroup: 'sales', catalog: 'lake', outputLocation: 's3://results/' };
  await api.athenaStartQuery({ region, queryString, ...more });
  // The client adds it, so that a query whose answer is lost does not run twice.
  const ClientRequestToken = expect.any(String);
  // The empty group and database of the first call leave no trace in its input. In the second, a
  // catalog alone is enough for a context, which then has no Database.
  expect(asked.map(([, input]) => input)).toEqual([
    { QueryString: queryString, ClientRequestToken },
    {
      QueryString: queryString,
      ClientRequestToken,
      WorkGroup: 'sales',
      QueryExecutionContext: { Catalog: 'lake' },
      ResultConfiguration: { OutputLocation: 's3://results/' },
    },
  ]);
});

test('tells how a query stands, and stops it', async () => {
  const { api } = signedIn();
  // Athena's JSON gives times in seconds since 1970, with milliseconds as the fraction:
  // 1767323045.678 is 03:04:05.678 on 2 January 2026. The 0 bytes scanned must be kept as 0 and
  // not be taken for missing.
  replies.GetQueryExecution = {
    QueryExecution: {
      QueryExecutionId: 'q1',
      Query: 'SELECT 1',
      Status: { State: 'FAILED', StateChangeReason: 'No table.', SubmissionDateTime: 1767323045.678 },
      Statistics: { DataScannedInBytes: 0, EngineExecutionTimeInMillis: 12 },
      ResultConfiguration: { OutputLocation: 's3://results/q1.csv' },
      QueryExecutionContext: { Database: 'default' },
    },
  };
  expect(await api.athenaGetQueryStatus({ region, queryExecutionId: 'q1' })).toEqual({
    success: true,
    execution: {
      id: 'q1',
      query: 'SELECT 1',
      state: 'FAILED',
      stateChangeReason: 'No table.',
      submissionDateTime: '2026-01-02T03:04:05.678Z',
      engineExecutionTimeMs: 12,
      dataScannedBytes: 0,
      outputLocation: 's3://results/q1.csv',
      database: 'default',
    },
  });
  // Stopping has nothing to report, so the answer is success alone.
  expect(await api.athenaCancelQuery({ region, queryExecutionId: 'q1' })).toEqual({ success: true });
  expect(asked.at(-1)).toEqual(['StopQueryExecution', { QueryExecutionId: 'q1' }]);
});

/**
 * Builds a result page in Athena's shape, in which a value of undefined stands for a cell without
 * VarCharValue.
 */
const page = (names: string[], rows: (string | undefined)[][], NextToken?: string) => ({
  ResultSet: {
    ResultSetMetadata: { ColumnInfo: names.map((Name) => ({ Name, Type: 'varchar' })) },
    Rows: rows.map((row) => ({ Data: row.map((VarCharValue) => ({ VarCharValue })) })),
  },
  NextToken,
});

// The header is removed only from the first page, and only when it matches the column names. A
// missing value becomes null while an empty text stays empty.
test('shows every row once, and only rows', async () => {
  const { api } = signedIn();
  // The four pages are used up in order by the four reads below, so the order of those calls
  // matters.
  replies.GetQueryResults = [
    page(
      ['key', 'size'],
      [
        ['key', 'size'],
        ['a', undefined],
      ],
      'more',
    ),
    page(
      ['key', 'size'],
      [
        ['key', 'size'],
        ['b', ''],
      ],
    ),
    page(['tab_name'], [['orders'], ['customers']]),
    page(['key'], [['key']]),
  ];
  const read = (nextToken?: string) =>
    api.athenaGetQueryResults({ region, queryExecutionId: 'q1', nextToken });
  const column = (name: string) => ({ name, type: 'varchar', label: name });
  const columns = [column('key'), column('size')];
  expect(await read()).toEqual({ success: true, columns, rows: [['a', null]], nextToken: 'more' });
  // On a later page a row equal to the column names is data, and must stay.
  expect(await read('more')).toEqual({
    success: true,
    columns,
    rows: [
      ['key', 'size'],
      ['b', ''],
    ],
  });
  // SHOW TABLES has no header.
  expect(await read()).toMatchObject({ rows: [['orders'], ['customers']] });
  // A result with a header and no rows comes out empty.
  expect(await read()).toMatchObject({ rows: [] });
  expect(asked.slice(0, 2).map(([, input]) => input)).toEqual([
    { QueryExecutionId: 'q1', MaxResults: 1000 },
    { QueryExecutionId: 'q1', MaxResults: 1000, NextToken: 'more' },
  ]);
});

test('lists the latest queries first', async () => {
  const { api } = signedIn();
  const execution = (QueryExecutionId: string, SubmissionDateTime?: number) => ({
    QueryExecutionId,
    Status: { SubmissionDateTime },
    QueryExecutionContext: { Catalog: 'lake' },
  });
  // No reply is prepared, so each listing finds no ids. The recorded operations then show that no
  // batch request follows, and how the counts are brought into range: missing to 25, 0 to 1, 7.9
  // to 7 and 500 to 50.
  for (const maxResults of [undefined, 0, 7.9, 500])
    expect(await api.athenaListRecentQueries({ region, maxResults })).toEqual({
      success: true,
      executions: [],
    });
  expect(asked.map(([operation, input]) => [operation, input.MaxResults])).toEqual([
    ['ListQueryExecutions', 25],
    ['ListQueryExecutions', 1],
    ['ListQueryExecutions', 7],
    ['ListQueryExecutions', 50],
  ]);
  // The executions arrive oldest first, and the one without a time leads. The expected order is 2
  // seconds, 1 second, then no time; the unprocessed id does not appear in the answer.
  replies.ListQueryExecutions = { QueryExecutionIds: ['none', 'old', 'new'] };
  replies.BatchGetQueryExecution = {
    QueryExecutions: [execution('none'), execution('old', 1), execution('new', 2)],
    UnprocessedQueryExecutionIds: [{ QueryExecutionId: 'gone' }],
  };
  expect(await api.athenaListRecentQueries({ region, workGroup: 'sales' })).toEqual({
    success: true,
    executions: [
      { id: 'new', catalog: 'lake', submissionDateTime: '1970-01-01T00:00:02.000Z' },
      { id: 'old', catalog: 'lake', submissionDateTime: '1970-01-01T00:00:01.000Z' },
      { id: 'none', catalog: 'lake' },
    ],
  });
});

test('says what is missing, and what Athena has said', async () => {
  const { session, api } = signedIn();
  const failure = (error: string, code: string) => ({ success: false, error, code });
  // Region and query are both blank, and the query is named: it is checked before a client is
  // asked for.
  expect(await api.athenaStartQuery({ region: '', queryString: ' \n' })).toEqual(
    failure('Query string is required', 'InvalidParameter'),
  );
  expect(await api.athenaListWorkGroups({ region: '' })).toEqual(
    failure('Region is required for Athena queries', 'Error'),
  );
  expect(await api.athenaListWorkGroups({ region: 'aws.example.com/' })).toEqual(
    failure('Invalid AWS region: aws.example.com/', 'Error'),
  );
  // Athena's own message and code reach the caller in place of the general failure text.
  aws.fault({ service: 'athena' }, { status: 400, code: 'InvalidRequestException', message: 'No group.' });
  expect(await api.athenaGetWorkGroup({ region, name: 'x' })).toEqual(
    failure('No group.', 'InvalidRequestException'),
  );
  session.signOut();
  expect(await api.athenaListWorkGroups({ region })).toEqual(failure('No credentials found', 'Error'));
});

test('asks with the keys of who is signed in, and never with those for a compatible server', async () => {
  const { session, api } = signedIn();
  // A function, so that each check reads the requests made up to then.
  const signers = () => aws.requests({ service: 'athena' }).map(({ accessKeyId }) => accessKeyId);
  await api.athenaListWorkGroups({ region });
  // Renewed keys must be used by the very next request.
  session.renew({ ...aws.credentials, accessKeyId: 'AKIARENEWED' });
  await api.athenaListWorkGroups({ region });
  expect(signers()).toEqual([aws.credentials.accessKeyId, 'AKIARENEWED']);

  const bob = { ...aws.credentials, accessKeyId: 'AKIABOB' };
  // Another user signs in while the first request is under way. The listing must end with
  // ConnectionChanged and not go on to its second page with the new user's key.
  aws.fault({ service: 'athena' }, { times: 1, meanwhile: () => session.signIn(bob) });
  replies.ListWorkGroups = [{ NextToken: 'more' }, {}];
  expect(await api.athenaListWorkGroups({ region })).toMatchObject({ code: 'ConnectionChanged' });
  expect(signers()).not.toContain('AKIABOB');

  // Clears the recorded requests, so that the last check shows that nothing at all was sent for a
  // session with its own endpoint.
  aws.reset();
  session.signIn(aws.credentials, aws.endpoint);
  expect(await api.athenaStartQuery({ region, queryString: 'SELECT 1' })).toEqual({
    success: false,
    error: 'Athena is not available on S3-compatible endpoints.',
    code: 'UNSUPPORTED_ENDPOINT',
  });
  expect(aws.requests()).toEqual([]);
});
