/*
 * Checks that a held client takes up renewed keys, but throws once the owner it was made for is no
 * longer signed in or its request has ended. The session signs in as `ann` before each test.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { TestSession } from '../../testing/testSession.ts';
import { answerUntil, RequestEnd, uninterrupted } from '../logout/requestCalls.ts';
import { holdClient } from './heldClient.ts';

const [ann, bob] = ['ann', 'bob'].map((accessKeyId) => ({ accessKeyId, secretAccessKey: 'secret' }));
let session: TestSession;
beforeEach(() => {
  session = new TestSession(ann!);
});
afterEach(() => session[Symbol.dispose]());

it('speaks for one user, with the keys that they have at that moment', async () => {
  const client = holdClient(session);
  session.renew(bob!);
  expect(await client().config.credentials()).toMatchObject(bob!);
  const changed = expect.objectContaining({ code: 'ConnectionChanged' });
  for (const leave of [
    () => session.signIn(bob!),
    () => session.signIn(ann!, 'https://storage.example'),
    () => session.signOut(),
  ]) {
    leave();
    expect(client).toThrow(changed);
  }
  expect(() => holdClient(session)).toThrow('Not logged in');
  // The same user with the first settings counts as the same owner, so the client held before the
  // changes must work again without being fetched anew.
  session.signIn(ann!);
  client();
});

it('is not handed out any more once its request is to end, but for what must be brought to its end', () => {
  const end = new RequestEnd();
  answerUntil(end, () => {
    const client = holdClient(session);
    end.end(new Error('Too late'));
    expect(client).toThrow('Too late');
    uninterrupted(client);
  });
});
