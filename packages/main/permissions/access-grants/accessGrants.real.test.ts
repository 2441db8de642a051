/*
 * Runs the Access Grants requests of the app against a test server, where answerGrants plays the
 * service and keeps its grants in a map. The tests call session.api, then compare the replies with
 * that map, the requests the server received and the audit list. Before each test the map is
 * emptied, both switches are reset and a new session is made; disposing of it afterwards removes
 * its temporary folder.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { accessGrantRequests } from '@corvane/bridge/permissions/accessGrants.ts';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { errorReply } from '../../../../test/aws/awsError.ts';
import type { AwsRequest } from '../../../../test/aws/index.ts';
import { textOf } from '../../../../test/aws/xml.ts';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { clientOf } from '../../testing/testClient.ts';
import { TestSession } from '../../testing/testSession.ts';
import { storesIn } from '../../testing/testStores.ts';
import { createWorkbench } from '../../workbench/index.ts';
import { registerAccessGrants } from './registerAccessGrants.ts';

const region = 'eu-west-1';
/**
 * The server's reply and the search for leaks both use these values, so the search cannot miss a
 * key because one of the two was changed.
 */
const keys = ['ASIAHANDEDOUT', 'handed+out/secret', 'handed/out+token'] as const;
const handedOut = `<Credentials><AccessKeyId>${keys[0]}</AccessKeyId><SecretAccessKey>${keys[1]}</SecretAccessKey><SessionToken>${keys[2]}</SessionToken><Expiration>2027-01-02T03:04:05Z</Expiration></Credentials>`;

/** The account's grants by their ids, in the XML of AWS. */
let grants: Map<string, string>;
/**
 * While false, answerGrants replies 404 to whatever it is asked, before it looks at the path.
 */
let hasInstance: boolean;
/** Leads the list of grants round and round. */
let isRound: boolean;

/** Access Grants as far as they are asked here. */
function answerGrants(request: AwsRequest, body: string): Response {
  const refuse = (status: number, code: string) => errorReply(request, { status, code });
  if (!hasInstance) return refuse(404, 'AccessGrantsInstanceNotExistsError');
  // The path /v20180820/accessgrantsinstance/grant/g1 splits into five parts, the first one empty;
  // dropping three leaves "grant" and "g1". When a grant is created there is no id, and it stays
  // ''.
  const [what = '', id = ''] = request.path.split('/').slice(3);
  const answer = (xml: string) => new Response(`<Result>${xml}</Result>`);
  if (what === 'dataaccess')
    return answer(`${handedOut}<MatchedGrantTarget>${request.query.target}</MatchedGrantTarget>`);
  if (what === 'locations')
    return answer(
      '<AccessGrantsLocationsList><AccessGrantsLocation><AccessGrantsLocationId>l1</AccessGrantsLocationId></AccessGrantsLocation></AccessGrantsLocationsList>',
    );
  if (what === 'location')
    return id === 'closed' ? refuse(403, 'AccessDenied') : answer('<LocationScope>s3://*</LocationScope>');
  // The token is the same on every page and the one sent back is not looked at, so with isRound a
  // client that follows it would never reach an end.
  if (what === 'grants') {
    const all = [...grants.values()].map((grant) => `<AccessGrant>${grant}</AccessGrant>`);
    return answer(
      `<AccessGrantsList>${all.join('')}</AccessGrantsList>${isRound ? '<NextToken>on</NextToken>' : ''}`,
    );
  }
  if (request.method === 'POST') {
    // Cuts off the root element and keeps the fields inside. They are stored word for word in the
    // grant, which lets the next line recognise a second request for the same one.
    const made = body.replace(/^.*?<CreateAccessGrantRequest[^>]*>|<\/CreateAccessGrantRequest>$/gs, '');
    if ([...grants.values()].some((grant) => grant.includes(made)))
      return refuse(409, 'AccessGrantAlreadyExists');
    const name = `g${grants.size + 1}`;
    const scope = `<GrantScope>s3://films/${textOf(body, 'S3SubPrefix')}</GrantScope>`;
    grants.set(
      name,
      `<AccessGrantId>${name}</AccessGrantId><CreatedAt>2027-01-02T03:04:05Z</CreatedAt>${scope}${made}`,
    );
    return answer(grants.get(name)!);
  }
  if (!grants.has(id)) return refuse(404, 'AccessGrantNotExistsError');
  // A deleted grant is gone from the map by the next line, so the answer to a deletion is an empty
  // result, while a GET returns the stored fields.
  if (request.method === 'DELETE') grants.delete(id);
  return answer(grants.get(id) ?? '');
}

const aws = await startAwsForTests({
  answers: [{ match: { path: /^\/v20180820\/accessgrantsinstance\// }, reply: answerGrants }],
});
/**
 * Shortens each request to its method and last path segment: a look at the location l1 becomes
 * "GET l1".
 */
const asked = () =>
  aws.requests({ service: 's3-control' }).map(({ method, path }) => `${method} ${path.split('/').pop()}`);

/** A session with a workbench that keeps its files. */
class TestGrants extends TestSession {
  readonly folder = mkdtempSync(join(tmpdir(), 'corvane-grants-'));
  readonly workbench = createWorkbench(storesIn(this.folder), () => 'work');
  readonly api = clientOf(this.registry, accessGrantRequests);

  /**
   * The fields above are set as soon as super returns, so the workbench exists by the time
   * registerAccessGrants is handed this session.
   */
  constructor(...signIn: ConstructorParameters<typeof TestSession>) {
    super(...signIn);
    registerAccessGrants(this.registry, this);
  }

  /**
   * Reduces each entry to four fields, so that a test can compare the whole list at once.
   */
  audited() {
    return this.workbench.audit
      .list()
      .map(({ operation, resource, status, detail }) => [operation, resource, status, detail]);
  }

  /**
   * The session ends first, and only then is the folder with its files removed.
   */
  override [Symbol.dispose](): void {
    super[Symbol.dispose]();
    rmSync(this.folder, { recursive: true });
  }
}

let session: TestGrants;
beforeEach(() => {
  grants = new Map();
  hasInstance = true;
  isRound = false;
  session = new TestGrants(aws.credentials);
});
afterEach(() => session[Symbol.dispose]());

const grantee = 'arn:aws:iam::123456789012:role/reader';
const wanted = {
  region,
  locationId: 'l1',
  subPrefix: 'reports',
  granteeType: 'IAM',
  granteeIdentifier: grantee,
  permission: 'READ',
  confirm: true,
} as const;
const scope = 's3://films/reports/*';

test('a grant is given once although the answer was lost, listed, taken back, and all of it recorded', async () => {
  const { api } = session;
  // Cuts off one reply before its first byte, so the client cannot know whether its request took
  // effect. If it did, a plain repetition meets 409 for a creation and 404 for a deletion, yet
  // both calls have to report success.
  const lost = { cutReplyAfter: 0, times: 1 };
  aws.fault({ method: 'POST', path: /grant$/ }, lost);
  const grant = {
    AccessGrantId: 'g1',
    GrantScope: scope,
    Grantee: { GranteeType: 'IAM', GranteeIdentifier: grantee },
    CreatedAt: '2027-01-02T03:04:05.000Z',
  };
  expect(await api.zavuAccessGrantsCreate(wanted)).toMatchObject({ success: true, grant });
  expect(await api.zavuAccessGrantsList({ region })).toMatchObject({
    accountId: '123456789012',
    grants: [grant],
    locations: [{ AccessGrantsLocationId: 'l1' }],
    instanceExists: true,
  });
  // With no fault set, the same 409 must come through as a failure: a grant that was there before
  // is not taken for one just made.
  expect(await api.zavuAccessGrantsCreate(wanted)).toMatchObject({ code: 'AccessGrantAlreadyExists' });
  aws.fault({ method: 'DELETE' }, lost);
  // The spaces are trimmed for the request, or the server would not find g1, but the audit entry
  // below keeps the id as it was given.
  expect(await api.zavuAccessGrantsDelete({ region, grantId: ' g1 ', confirm: true })).toEqual({
    success: true,
  });
  expect(grants.size).toBe(0);
  expect(new Set(aws.requests({ service: 's3-control' }).map((request) => request.region))).toEqual(
    new Set([region]),
  );
  // The newest entry comes first. A creation that failed is recorded under its location, one that
  // succeeded under the scope it was given.
  expect(session.audited()).toEqual([
    ['Delete S3 Access Grant', ' g1 ', 'success', undefined],
    ['Create S3 Access Grant', 'l1', 'failed', 'AccessGrantAlreadyExists'],
    ['Create S3 Access Grant', scope, 'success', 'IAM:READ'],
  ]);
});

test('the keys that a test hands out are in no answer, log or file', async () => {
  const said = vi.fn();
  for (const level of ['log', 'info', 'warn', 'error', 'debug'] as const)
    vi.spyOn(console, level).mockImplementation(said);
  const target = 's3://films/reports/q3.csv';
  const answer = await session.api.zavuAccessGrantsTest({
    region,
    target,
    permission: 'READ',
    durationSeconds: 60,
  });
  vi.restoreAllMocks();
  // toEqual fails on additional fields, so credentials in the answer would show here, too. It
  // treats an undefined grantee like a missing one.
  expect(answer).toEqual({
    success: true,
    matchedGrantTarget: target,
    grantee: undefined,
    expiration: '2027-01-02T03:04:05.000Z',
    credentialsWithheld: true,
  });
  // The recursive listing includes folders, which readFileSync cannot read.
  const files = readdirSync(session.folder, { recursive: true, withFileTypes: true }).filter((each) =>
    each.isFile(),
  );
  const texts = files.map(({ parentPath, name }) => readFileSync(join(parentPath, name), 'utf8'));
  // JSON leaves + and / as they are, so the keys would appear unchanged in this one string and a
  // plain search finds them.
  const everything = JSON.stringify([answer, said.mock.calls, session.events, texts]);
  for (const key of keys) expect(everything).not.toContain(key);
  // The 60 seconds asked for go out as 900, the shortest duration that S3 accepts here.
  expect(aws.requests({ path: /dataaccess$/ })[0]?.query).toEqual({
    target,
    permission: 'READ',
    durationSeconds: '900',
    privilege: 'Minimal',
    targetType: 'Object',
  });
});

test('nobody is given every bucket of the account by a slip', async () => {
  const everything = { ...wanted, subPrefix: '' };
  const refusal = {
    success: false,
    code: 'Error',
    error: expect.stringContaining('account-wide location s3://'),
  };
  // The id "Default" is refused without a single request. For l1 the scope has to be looked up
  // first, hence the one GET below.
  expect(await session.api.zavuAccessGrantsCreate({ ...everything, locationId: 'Default' })).toEqual(refusal);
  expect(asked()).toEqual([]);
  expect(await session.api.zavuAccessGrantsCreate(everything)).toEqual(refusal);
  expect(asked()).toEqual(['GET l1']);
  // Who may not look may give it all the same.
  expect(await session.api.zavuAccessGrantsCreate({ ...everything, locationId: 'closed' })).toMatchObject({
    success: true,
  });
});

test('a read-only profile, a missing confirmation and a compatible server change nothing', async () => {
  const { api, workbench } = session;
  expect(await api.zavuAccessGrantsCreate({ ...wanted, confirm: false })).toEqual({
    success: false,
    error: 'Explicit confirmation is required',
  });
  expect(session.audited()).toEqual([]);
  // Both the profile and the missing confirmation now stand in the way, and the profile must win:
  // that attempt is recorded as blocked, whereas the unconfirmed one before left no entry.
  workbench.profiles.setReadOnly('work', true);
  expect(await api.zavuAccessGrantsCreate({ ...wanted, confirm: false })).toMatchObject({
    code: 'READ_ONLY_PROFILE',
  });
  expect(session.audited()).toEqual([
    ['Create S3 Access Grant', 'work', 'blocked', expect.stringContaining('read-only')],
  ]);
  // afterEach disposes only of the shared session, so using ends this second one with the test.
  // The explicit endpoint makes it count as a compatible server.
  using atServer = new TestGrants(aws.credentials, aws.endpoint);
  expect(await atServer.api.zavuAccessGrantsCreate(wanted)).toMatchObject({ code: 'UNSUPPORTED_ENDPOINT' });
  expect(aws.requests()).toEqual([]);
});

test('an account that has not begun with it has no grants, and a list without end fails', async () => {
  isRound = true;
  expect(await session.api.zavuAccessGrantsList({ region })).toMatchObject({
    error: 'Access Grants returned a repeated continuation token',
  });
  // A missing instance is a normal state, not a failure: the 404 becomes a successful answer with
  // empty lists.
  hasInstance = false;
  expect(await session.api.zavuAccessGrantsList({ region })).toEqual({
    success: true,
    accountId: '123456789012',
    grants: [],
    locations: [],
    instanceExists: false,
  });
  expect(await session.api.zavuAccessGrantsList({ region: ' ' })).toMatchObject({
    error: 'Region is required',
  });
});
