/*
 * Runs `runAthenaQuery` against a mocked bridge, with no real waiting. `states` and `pages` script
 * what Athena answers to the status and result requests, and each test changes only the part it is
 * about. Besides the answers, the tests check when a query is cancelled at Athena: after an abort,
 * but not once Athena itself has ended it.
 */
import type { Api } from '@corvane/bridge/api.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { runAthenaQuery } from './runAthenaQuery.ts';

const bridge = {
  athenaStartQuery: vi.fn<Api['athenaStartQuery']>(),
  athenaGetQueryStatus: vi.fn<Api['athenaGetQueryStatus']>(),
  athenaGetQueryResults: vi.fn<Api['athenaGetQueryResults']>(),
  athenaCancelQuery: vi.fn<Api['athenaCancelQuery']>(),
};
const success = true as const;
const query = { region: 'eu-west-1', queryString: 'SELECT 1' };
const started = { region: 'eu-west-1', queryExecutionId: 'q1' };
const column = { name: 'n', type: 'integer', label: 'n' };
/**
 * Replaces the pause of one second between two polls.
 */
const wait = async () => {};

/**
 * Gives the states in turn and then repeats the last one for good, so `states('RUNNING')` is a
 * query that never ends.
 */
const states = (...all: string[]) => {
  const rest = [...all];
  bridge.athenaGetQueryStatus.mockImplementation(async () => ({
    success,
    execution: { state: rest.length > 1 ? rest.shift() : rest[0], stateChangeReason: 'No table.' },
  }));
};
/**
 * Each argument is the token that its page returns. The first page comes without columns, so the
 * reader has to go on looking for them on later pages.
 */
const pages = (...tokens: (string | undefined)[]) => {
  let page = 0;
  bridge.athenaGetQueryResults.mockImplementation(async () => {
    const nextToken = tokens[page++];
    return { success, columns: page > 1 ? [column] : [], rows: [[`${page}`]], nextToken };
  });
};

beforeEach(() => {
  for (const request of Object.values(bridge)) request.mockReset();
  bridge.athenaStartQuery.mockResolvedValue({ success, queryExecutionId: 'q1' });
  bridge.athenaCancelQuery.mockResolvedValue({ success });
  states('QUEUED', 'RUNNING', 'SUCCEEDED');
  pages('a', 'b', undefined);
});

test('answers with all rows of all pages', async () => {
  expect(await runAthenaQuery(bridge, query, { wait })).toMatchObject({
    executionId: 'q1',
    execution: { state: 'SUCCEEDED' },
    columns: [column],
    rows: [['1'], ['2'], ['3']],
  });
  // The first request carries no token, and each later one carries the token of the page before
  // it.
  expect(bridge.athenaGetQueryResults.mock.calls.flat()).toEqual(
    [undefined, 'a', 'b'].map((nextToken) => ({ ...started, nextToken, maxResults: 1000 })),
  );
  expect(bridge.athenaCancelQuery).not.toHaveBeenCalled();
});

const refused = { success: false as const, error: '' };

// With at most three pages, `a, b, a` fails on the third page because `a` was seen before, whereas
// `a, b, c` brings only new tokens and runs into the limit. `no end` gives up at the fifth poll.
test.each<[what: string, arrange: () => void, message: string]>([
  ['no id', () => bridge.athenaStartQuery.mockResolvedValue({ success }), 'Athena did not return a query ID'],
  ['no status', () => bridge.athenaGetQueryStatus.mockResolvedValue(refused), 'Could not read Athena status'],
  ['a failure', () => states('RUNNING', 'FAILED'), 'No table.'],
  ['no end', () => states('RUNNING'), 'Athena query timed out'],
  ['no rows', () => bridge.athenaGetQueryResults.mockResolvedValue(refused), 'Could not read Athena results'],
  ['a circle', () => pages('a', 'b', 'a'), 'Athena returned a repeated result token'],
  ['too many pages', () => pages('a', 'b', 'c', 'd'), 'Athena results exceeded 3 pages'],
])('says what went wrong: %s', async (_, arrange, message) => {
  arrange();
  await expect(runAthenaQuery(bridge, query, { wait, maxPolls: 5, maxPages: 3 })).rejects.toThrow(message);
});

test('has nothing to stop where Athena has ended the query', async () => {
  states('RUNNING', 'CANCELLED');
  await expect(runAthenaQuery(bridge, query, { wait })).rejects.toThrow('No table.');
  expect(bridge.athenaCancelQuery).not.toHaveBeenCalled();
});

test('stops at Athena what nobody waits for any more', async () => {
  states('RUNNING');
  const search = new AbortController();
  // Aborts during the first pause, so the signal is noticed at the start of the second poll,
  // before another status request.
  const leave = async () => search.abort(new Error('The search was closed.'));
  const running = runAthenaQuery(bridge, query, { wait: leave, signal: search.signal });
  await expect(running).rejects.toThrow('The search was closed.');
  expect(bridge.athenaCancelQuery).toHaveBeenCalledExactlyOnceWith(started);
});
