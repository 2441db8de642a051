/*
 * Checks what a change sends, answers and does to cached answers, for a change with one request
 * and for one built of several steps. Each row of the table prepares the mocked review or the
 * mocked request, runs a rename through the hook, and then looks at four things: the outcome, the
 * review, the number of requests and the cached name. The second test nests one change in another.
 * Both switch the profile in the midst of a change to see where the hook stops.
 */
import type { CopyRequest, RenameResult } from '@corvane/bridge/objects/browsing.ts';
import { useQueryClient } from '@tanstack/react-query';
import { beforeEach, expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { credentialsStore } from '../connections/index.ts';
import { answerApi, inWindow, review } from '../testing/index.ts';
import { useChange } from './useChange.ts';

const renameObject = vi.fn<(request: CopyRequest) => Promise<RenameResult>>();
const done = { success: true, newKey: 'b' } as const;
/**
 * Longer than the key that `touches` gives below, which has no Region: invalidating `['names',
 * 'photos']` reaches this entry because query keys match by their beginning.
 */
const namesKey = ['names', 'photos', 'eu-west-1'];
/** Answers when another connection is in use. */
const afterSwitch =
  <Result,>(answer: Result) =>
  async () => {
    // The switch comes before the answer is returned, so the hook finds the new connection as soon
    // as it goes on.
    credentialsStore.setState({ profileName: 'other' });
    return answer;
  };

beforeEach(() => {
  credentialsStore.setState({ profileName: 'work' });
  review.mockReset().mockResolvedValue(true);
  renameObject.mockReset().mockResolvedValue(done);
  answerApi({ renameObject });
});

const inPage = { wrapper: ({ children }: { children: React.ReactNode }) => inWindow(children) };

test.each<[what: string, arrange: () => void, outcome: object, sent: number, names: string]>([
  ['is done', () => {}, done, 1, 'b'],
  [
    'is declined',
    () => review.mockResolvedValue(false),
    { message: 'Rename canceled during cost and permission review' },
    0,
    'a',
  ],
  [
    'was reviewed while the connection changed',
    () => review.mockImplementation(afterSwitch(true)),
    { message: 'You have switched to another connection meanwhile.' },
    0,
    'a',
  ],
  [
    'is refused',
    () => renameObject.mockResolvedValue({ success: false, code: 'READ_ONLY_PROFILE', error: 'Read-only.' }),
    { message: 'Read-only.', code: 'READ_ONLY_PROFILE' },
    1,
    'read again',
  ],
  [
    'fails without a reason',
    () => renameObject.mockResolvedValue({ success: false, error: '' }),
    { message: 'Failed to rename.' },
    1,
    'read again',
  ],
  [
    'is never answered',
    () => renameObject.mockRejectedValue(new Error('The pipe is closed.')),
    { message: 'The pipe is closed.' },
    1,
    'read again',
  ],
  [
    'is done when another connection is in use',
    () => renameObject.mockImplementation(afterSwitch(done)),
    done,
    1,
    'read again',
  ],
])('a change that %s', async (_, arrange, outcome, sent, names) => {
  // Runs after `beforeEach`, so a row replaces just the one default that it is about.
  arrange();
  const { result } = await renderHook(() => {
    const queries = useQueryClient();
    const rename = useChange({
      request: (request: CopyRequest) => api.renameObject(request),
      reason: 'Failed to rename.',
      name: 'Rename',
      review: ({ sourceKey }) => ({ operation: 's3-copy', resource: sourceKey }),
      touches: ({ bucketName }) => [['names', bucketName]],
      // Writes the new key over the cached 'a'. The hook skips this when the connection has
      // changed, and then invalidates what `touches` names instead.
      show: ({ newKey }) => void queries.setQueryData(namesKey, newKey),
    });
    return { queries, rename };
  }, inPage);
  const { queries, rename } = result.current;
  queries.setQueryData(namesKey, 'a');

  const request = { bucketName: 'photos', sourceKey: 'a', destinationKey: 'b' };
  // Turns a rejection into a value, so that one matcher serves both answers and errors.
  expect(await rename(request).catch((error) => error)).toMatchObject(outcome);
  expect(review).toHaveBeenCalledExactlyOnceWith({ operation: 's3-copy', resource: 'a' });
  expect(renameObject).toHaveBeenCalledTimes(sent);
  const { data, isInvalidated } = queries.getQueryState(namesKey)!;
  // Nothing on the screen observes this query, so an invalidated entry keeps its mark instead of
  // being fetched at once. A declined change throws before the request and leaves 'a' unmarked.
  expect(isInvalidated ? 'read again' : data).toBe(names);
});

test('the steps of one change have one review, and end with the connection', async () => {
  renameObject.mockImplementationOnce(afterSwitch(done));
  const { result } = await renderHook(() => {
    const rename = useChange({ request: (request: CopyRequest) => api.renameObject(request) });
    // The outer change has the review and the inner one has none, so two keys still lead to a
    // single question.
    return useChange({
      async request(keys: string[]) {
        for (const sourceKey of keys) await rename({ bucketName: 'photos', sourceKey, destinationKey: 'b' });
      },
      name: 'Renaming',
      review: () => ({ operation: 's3-copy' }),
    });
  }, inPage);
  // The rename of 'a' is sent and switches the profile during its answer. The rename of 'c' then
  // fails the connection check before its request, which leaves one review and one rename.
  await expect(result.current(['a', 'c'])).rejects.toThrow('another connection');
  expect([review.mock.calls.length, renameObject.mock.calls.length]).toEqual([1, 1]);
});
