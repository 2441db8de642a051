/*
 * Checks how a reading turns replies into data or errors, when it asks again, and for which
 * connection and Region a cached answer counts. A small screen shows the owner, the error message
 * or 'Reading' in one status element, and the tests change the profile and the Region in the
 * stores beneath it. Request counts tell an answer from the cache apart from a new one. The last
 * test leaves this screen out and compares the order in which two readings of one component are
 * asked for.
 */
import type { CodedFailure } from '@corvane/bridge/failure.ts';
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render, renderHook } from 'vitest-browser-react';
import { credentialsStore, regionStore, signInOrStay } from '../connections/index.ts';
import { inWindow } from '../testing/index.ts';
import { useRead } from './useRead.ts';

type Reply = { success: true; owner: string } | CodedFailure;
const request = vi.fn<(scope: { region: string }) => Promise<Reply>>();

/**
 * With endless `staleTime`, an answer that was read once is not asked for again when its key
 * returns, so the counts below depend on keys and retries alone. Retries follow without delay to
 * keep the test short.
 */
function Screen({ isGlobal = false }) {
  const reading = useRead({
    key: ['owner', 'photos'],
    request,
    reason: 'Could not read the owner',
    isGlobal,
    staleTime: Number.POSITIVE_INFINITY,
    retryDelay: 0,
  });
  // @ts-expect-error Nothing can stand in for what was not read.
  reading.data ?? 'nobody';
  if (reading.isPending) return <output>Reading</output>;
  return <output>{reading.isSuccess ? reading.data.owner : reading.error.message}</output>;
}

const shown = page.getByRole('status');
const useConnection = (profileName: string) => credentialsStore.setState({ profileName });

// The default reply names the profile and Region at the time of the request, so the text on the
// screen tells which request it came from.
beforeEach(() => {
  useConnection('work');
  regionStore.getState().setRegion('eu-west-1');
  request.mockReset().mockImplementation(async ({ region }) => ({
    success: true,
    owner: `${credentialsStore.getState().profileName} in ${region}`,
  }));
});

// Three requests are the first one and the two retries that `useRead` allows by default. A code
// such as NotImplemented stops at one although its obstacle is 'unknown', because a failure of
// that kind is retried only without a code. A plain `Error` is no `RequestFailure` and is not
// retried either.
test.each<[what: string, () => Promise<Reply>, text: string, requests: number]>([
  ['a refusal', async () => ({ success: false, code: 'AccessDenied', error: 'Denied' }), 'Denied', 1],
  [
    'a code that nobody knows',
    async () => ({ success: false, code: 'NotImplemented', error: '' }),
    'Could not read the owner',
    1,
  ],
  ['a busy server', async () => ({ success: false, code: 'SlowDown', error: 'Slow down' }), 'Slow down', 3],
  ['a failure without a code', async () => ({ success: false, error: 'No answer' }), 'No answer', 3],
  ['a fault of the program', () => Promise.reject(new Error('Not built yet')), 'Not built yet', 1],
])('%s is an error, and asked again only where that can help', async (_, reply, text, requests) => {
  request.mockImplementation(reply);
  await render(inWindow(<Screen />));
  await expect.element(shown).toHaveTextContent(text);
  expect(request).toHaveBeenCalledTimes(requests);
});

// With the Region in the key, the first three steps each need a request and the return to the
// first is served from the cache: 3. A global key leaves the Region out, so the second step still
// shows 'work in eu-west-1' without asking, which makes 2.
test.each([
  [false, ['work in eu-west-1', 'work in us-east-1', 'other in us-east-1', 'work in eu-west-1'], 3],
  [true, ['work in eu-west-1', 'work in eu-west-1', 'other in us-east-1', 'work in eu-west-1'], 2],
])('an answer counts for its connection and Region (global: %s)', async (isGlobal, answers, requests) => {
  await render(inWindow(<Screen isGlobal={isGlobal} />));
  await expect.element(shown).toHaveTextContent(answers[0]!);
  regionStore.getState().setRegion('us-east-1');
  await expect.element(shown).toHaveTextContent(answers[1]!);
  useConnection('other');
  await expect.element(shown).toHaveTextContent(answers[2]!);
  useConnection('work');
  regionStore.getState().setRegion('eu-west-1');
  await expect.element(shown).toHaveTextContent(answers[3]!);
  expect(request).toHaveBeenCalledTimes(requests);
});

test('asks nobody while a sign-in runs, and keeps no answer that another account may have given', async () => {
  const signedIn = Promise.withResolvers<{ success: true }>();
  const signIn = signInOrStay(() => signedIn.promise);
  const late = Promise.withResolvers<Reply>();
  // Only the first request gets this promise; later ones fall back to the default reply that names
  // profile and Region.
  request.mockReturnValueOnce(late.promise);
  await render(inWindow(<Screen />));
  await expect.element(shown).toHaveTextContent('Reading');
  // The reading is already pending, but its function waits for the sign-in before it calls
  // `request`.
  expect(request).not.toHaveBeenCalled();
  signedIn.resolve({ success: true });
  await signIn;
  await expect.poll(() => request.mock.calls.length).toBe(1);

  // Leaves the first request open under the key of 'work' while 'other' is read under its own key.
  useConnection('other');
  await expect.element(shown).toHaveTextContent('other in eu-west-1');
  late.resolve({ success: true, owner: 'Somebody else' });
  // The user does not come back within the same task.
  await new Promise((next) => setTimeout(next));
  // The late answer failed the second connection check and was not cached. Had it been kept,
  // 'Somebody else' would appear here instead of a fresh reply.
  useConnection('work');
  await expect.element(shown).toHaveTextContent('work in eu-west-1');
});

test('what comes first is asked for before all else, whatever is shown', async () => {
  const client = new QueryClient();
  const asked: string[] = [];
  // `push` returns the new length, which gives the reply a count and notes the order in the same
  // step.
  const ask = (what: string) => async () => ({ success: true as const, count: asked.push(what) });
  const { rerender } = await renderHook<string, void>(
    (object = 'a') => {
      // Stands first on purpose: by the order of the hooks alone, the tags would be asked for
      // before the object.
      useRead({ key: [object, 'tags'], request: ask(`${object}'s tags`) });
      useRead({ key: [object], request: ask(object), comesFirst: true });
    },
    {
      wrapper: ({ children }) => <QueryClientProvider client={client}>{children}</QueryClientProvider>,
    },
  );
  // New keys make both readings load again, so the order must hold after an update as well as at
  // first. Each name appears once, since `useQuery` joins the fetch that was started ahead of it.
  await rerender('b');
  await expect.poll(() => asked).toEqual(['a', "a's tags", 'b', "b's tags"]);
});
