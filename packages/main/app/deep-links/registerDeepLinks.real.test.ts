/*
 * Runs the deep-link handlers against an S3 server for tests and calls them through the session's
 * request registry. Each test gets a new session, an empty list of copied texts and a fresh bucket
 * “photos”, while the server and Ana's account are shared by all. What a check did is read from
 * the listings that the server received: which key asked, in which region and for which prefix.
 */
import { CreateBucketCommand } from '@aws-sdk/client-s3';
import { deepLinkRequests } from '@corvane/bridge/app/deepLinks.ts';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { testAccounts } from '../../testing/testAccounts.ts';
import { clientOf } from '../../testing/testClient.ts';
import { TestSession } from '../../testing/testSession.ts';
import { registerDeepLinks } from './registerDeepLinks.ts';

const ana = { accessKeyId: 'AKIAANA', secretAccessKey: 'secret of Ana' };
const aws = await startAwsForTests({ accessKeys: [ana] });

let session: TestSession;
let copied: string[];
const { accountClients } = testAccounts({ ana });
/**
 * This is a function because each test has a session of its own; a client made once would go on
 * speaking to the registry of an earlier one.
 */
const api = () => clientOf(session.registry, deepLinkRequests);

beforeEach(async () => {
  session = new TestSession(aws.credentials);
  onTestFinished(() => session[Symbol.dispose]());
  copied = [];
  const clipboard = {
    async writeText(text: string) {
      copied.push(text);
      return text;
    },
  };
  // The account clients come after the spread, so they win over a property of that name in the
  // session.
  registerDeepLinks({ requests: session.registry, clipboard } as never, {
    ...session,
    accountClients,
  });
  // The bucket has to be made after the erase. The tests count listings from zero, so those of an
  // earlier test must be gone by the end of this hook.
  await aws.erase();
  await aws.client().send(new CreateBucketCommand({ Bucket: 'photos' }));
  aws.reset();
});

const listings = () =>
  aws
    .requests('ListObjectsV2')
    .map(({ accessKeyId, region, query }) => [accessKeyId, region, query.prefix, query['max-keys']]);

test('a place is looked at by the account that is to open it, and nothing else changes', async () => {
  const { checkMireloLinkTarget } = api();
  expect(await checkMireloLinkTarget({ bucket: 'photos', prefix: '2026/' })).toEqual({ success: true });
  const target = { bucket: 'photos', region: 'eu-west-1', accountId: 'ana' };
  expect(await checkMireloLinkTarget(target)).toEqual({ success: true });
  // The first place names neither region nor account, so the session's own key asks. The second
  // takes two listings: one in eu-west-1, as the target says, and one in us-east-1, both with
  // Ana's key.
  expect(listings()).toEqual([
    [aws.credentials.accessKeyId, 'us-east-1', '2026/', '1'],
    [ana.accessKeyId, 'eu-west-1', '', '1'],
    // The bucket is elsewhere.
    [ana.accessKeyId, 'us-east-1', '', '1'],
  ]);
  // Although a check went to another region, the session stays in its own and tells of no event.
  expect([session.clients.getCurrentRegion(), session.events]).toEqual(['us-east-1', []]);
});

test('why a place cannot be opened', async () => {
  const reasonOf = async (target: object) => await api().checkMireloLinkTarget(target as never);
  for (const [target, code, reason] of [
    [{ bucket: 'a b' }, 'Error', 'Cannot open bucket “a b”: A valid deep-link bucket is required.'],
    [{}, 'Error', 'Cannot open bucket “”: A valid deep-link bucket is required.'],
    [{ bucket: 'photos', prefix: 'a\n' }, 'Error', 'Cannot open bucket “photos”: A valid deep-link prefix'],
    [{ bucket: 'gone' }, 'NoSuchBucket', 'Cannot open bucket “gone”: The specified bucket does not exist'],
    [{ bucket: 'photos', accountId: 'ben' }, 'UnusableAccount', 'Cannot open bucket “photos”: Saved '],
  ] as const)
    expect(await reasonOf(target)).toEqual({ success: false, error: expect.stringContaining(reason), code });
  // Of the five places only “gone” got as far as a listing; the others were refused before
  // anything was sent.
  expect(listings()).toHaveLength(1);

  aws.fault({ operation: 'ListObjectsV2' }, { status: 403, code: 'AccessDenied', message: 'No.' });
  expect(await reasonOf({ bucket: 'photos' })).toEqual({
    success: false,
    error: 'Cannot open bucket “photos”: No.',
    code: 'AccessDenied',
  });
  session.signOut();
  expect(await reasonOf({ bucket: 'photos' })).toMatchObject({
    error: 'Cannot open bucket “photos”: Not logged in',
  });
});

test('an account that does not answer in time asks for nothing afterwards', async () => {
  // Only setTimeout is faked, so the fifteen seconds pass at once.
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const client = aws.client();
  const destroyed = vi.spyOn(client, 'destroy');
  // Holds Ana's client back until the test hands it over, which happens after the reply.
  const late = Promise.withResolvers<typeof client>();
  vi.spyOn(accountClients, 'createS3ClientForAccount').mockReturnValueOnce(late.promise);
  const reply = api().checkMireloLinkTarget({ bucket: 'photos', accountId: 'ana' });
  await vi.advanceTimersByTimeAsync(15_000);
  expect(await reply).toMatchObject({ error: expect.stringContaining('Deep-link access check timed out.') });
  // The spy must be in place before the client arrives, or a late request would go unnoticed.
  const sent = vi.spyOn(client, 'send');
  late.resolve(client);
  // A client that comes too late is still destroyed, so that it does not stay open.
  await vi.waitFor(() => expect(destroyed).toHaveBeenCalledOnce());
  expect(sent).not.toHaveBeenCalled();
});

test('only links into the program are copied, as they are', async () => {
  const link = 'MIRELO://bucket/photos?prefix=a b';
  await api().copyCorvaneDeepLink(link);
  // Another scheme, no text at all, and the valid link with a fragment added are refused alike.
  for (const text of ['https://example.com', undefined, `${link}#part`])
    await expect(api().copyCorvaneDeepLink(text as never)).rejects.toThrow('Invalid Corvane link');
  // The capitals and the blank are still there: the link is copied as given, not in a normalised
  // form.
  expect(copied).toEqual([link]);
});
