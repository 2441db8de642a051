/*
 * Checks when profiles are pulled without being asked, by interval or by what a queue tells. A
 * queue held in memory stands behind the real AutomaticPulls: receiving hides its messages for a
 * minute, deleting removes them, and each request logs a look. The harness logs the pulls into the
 * same list, and eventsWithin moves the faked clock on and gives each entry its second. Many tests
 * let the first full pull pass before they change an object, so that only pulls caused by messages
 * are left to compare.
 */
import type { Message } from '@aws-sdk/client-sqs';
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { TestAutomaticSyncs } from '../testAutomaticSyncs.ts';
import { AutomaticPulls } from './automaticPulls.ts';

const second = 1000;
const minute = 60 * second;
const queue = { remoteEventQueueUrl: 'https://sqs.us-east-1.amazonaws.com/1/events' };

let syncs: TestAutomaticSyncs;
let pulls: AutomaticPulls;
/**
 * Start of the test in milliseconds, from which eventsWithin counts its seconds.
 */
let began: number;
/** The messages in the queue; those received come back after a minute. */
let messages: (Message & { hiddenUntil?: number })[];
/** How the queue fails. */
let failure: string | undefined;

beforeEach(() => {
  vi.useFakeTimers({
    toFake: ['performance', 'setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'],
  });
  // Noon in local time, so a window that starts at 13 begins after exactly 3600 seconds.
  vi.setSystemTime(new Date(2026, 0, 2, 12));
  began = Date.now();
  [messages, failure] = [[], undefined];
  syncs = new TestAutomaticSyncs();
  const queueRequests = {
    async receiveMessages() {
      log('look');
      if (failure) throw new Error(failure);
      const found = messages.filter(({ hiddenUntil = 0 }) => hiddenUntil <= Date.now());
      for (const message of found) message.hiddenUntil = Date.now() + minute;
      return found;
    },
    async deleteMessages(_services: unknown, _queue: unknown, _signal: unknown, handles: string[]) {
      messages = messages.filter(({ ReceiptHandle }) => !handles.includes(ReceiptHandle!));
      // The number of messages that could not be removed; anything but 0 would make the listener
      // log a warning.
      return 0;
    },
  };
  // The engine stays the same object as in the harness, so a spy set on syncs.parts.engine also
  // reaches these pulls.
  pulls = new AutomaticPulls({ ...syncs.parts, loadQueueRequests: async () => queueRequests });
});
afterEach(() => {
  // Has to come while the clock is still faked, since the timers to be cleared belong to it.
  pulls.disarmAll();
  syncs[Symbol.dispose]();
  vi.useRealTimers();
});

const log = (what: string) => void syncs.log.push(what);

function arm(id = 'photos', fields: Partial<FolderSyncProfile> = {}): void {
  pulls.arm(syncs.add(id, { s3Prefix: id, ...fields }));
}

/** Changes the record of a profile as the window does. */
const edit = (id: string, fields: Partial<FolderSyncProfile>) =>
  pulls.arm(syncs.store.profiles.updateProfile(id, fields)!);

/** Another computer changes an object. */
function change(key: string, Bucket = 'photos'): void {
  const s3 = { bucket: { name: Bucket }, object: { key } };
  const Body = JSON.stringify({ Records: [{ eventName: 'ObjectCreated:Put', s3 }] });
  messages.push({ MessageId: key, ReceiptHandle: key, Body });
}

/** What happens in so many seconds, with the second in which it does. */
async function eventsWithin(seconds: number, what = /./): Promise<string[]> {
  const events: string[] = [];
  syncs.takeLog();
  // An event gets the second in which its half-second step ends. A timer due at 300 s fires in the
  // step that ends there and is labelled 300; one due at once fires in the step that ends at 0.5 s
  // and is labelled 0.
  for (let count = 0; count < seconds * 2; count++) {
    await vi.advanceTimersByTimeAsync(second / 2);
    const time = Math.floor((Date.now() - began) / second);
    events.push(
      ...syncs
        .takeLog()
        .filter((each) => what.test(each))
        .map((each) => `${time}: ${each}`),
    );
  }
  return events;
}
const pullsAt = (...times: number[]) => times.map((time) => `${time}: automatic pull of photos`);

test.for<[string, Partial<FolderSyncProfile>, number[]]>([
  ['every five minutes', { autoPullEnabled: true }, [0, 300, 600]],
  ['at its interval', { autoPullEnabled: true, autoPullIntervalMs: 4 * minute }, [0, 240, 480]],
  ['every 30 seconds at most', { autoPullEnabled: true, autoPullIntervalMs: 2 * second }, [0, 30, 60]],
  ['no more while a queue tells of what follows', queue, [0]],
])('a profile is pulled at once, and then %s', async ([, fields, times]) => {
  arm('photos', fields);
  expect(await eventsWithin(times.at(-1)! + 20, /pull/)).toEqual(pullsAt(...times));
});

test.for<[string, Partial<FolderSyncProfile>]>([
  ['that only pulls when asked', { autoPullEnabled: false, remoteEventQueueUrl: '' }],
  ['whose first run was never confirmed', { firstRunConfirmed: false }],
  ['that is switched off', { enabled: false }],
  ['of somebody else', { accountIdentifier: 'you' }],
])('nothing is pulled for a profile %s, also after an edit', async ([, fields]) => {
  arm('photos', { autoPullEnabled: true, ...queue });
  await eventsWithin(1);
  edit('photos', fields);
  pulls.begin('photos');
  change('photos/a');
  // Without a pattern every entry counts, so even a look at the queue would fail this.
  expect(await eventsWithin(600)).toEqual([]);
});

test('the first pull follows the work of a start, and later ones leave out their turn', async () => {
  arm('photos', { autoPullEnabled: true });
  const isBusy = vi.spyOn(syncs.parts.engine, 'isBusy').mockReturnValue(true);
  expect(await eventsWithin(20)).toEqual([]);
  isBusy.mockReturnValue(false);
  expect(await eventsWithin(10)).toEqual(pullsAt(21));
  isBusy.mockReturnValue(true);
  // This takes the clock from 30 to 330 s, and the turn at 321 finds the profile busy. It is
  // dropped, not made up for, so the next pull comes at 621, which is 21 plus twice 300.
  await eventsWithin(300);
  isBusy.mockReturnValue(false);
  expect(await eventsWithin(300)).toEqual(pullsAt(621));
});

test('what is due outside of the hours of a profile follows when they begin', async () => {
  arm('photos', { ...queue, transferWindowStartHour: 13, transferWindowEndHour: 14 });
  change('photos/a');
  // The queue is not looked at either: the listener checks the hours at least once a minute, but
  // asks for messages only when a profile could take them.
  expect(await eventsWithin(3599)).toEqual([]);
  expect(await eventsWithin(10, /pull/)).toEqual([
    '3600: automatic pull of photos',
    '3600: automatic pull of photos a',
  ]);
});

test('after a sleep, what has changed meanwhile comes at once', async () => {
  arm('photos', { autoPullEnabled: true });
  await eventsWithin(10);
  // Moves the clock without firing timers, as a sleep would. Twelve turns of five minutes are
  // missed, yet one pull makes up for them all.
  vi.setSystemTime(Date.now() + 60 * minute);
  expect(await eventsWithin(3)).toHaveLength(1);
});

test('each profile gets what a common queue tells of it, and the rest is removed', async () => {
  arm('photos', queue);
  arm('films', queue);
  await eventsWithin(2);
  for (const key of ['photos/a', 'films/b', 'films/c', 'music/d']) change(key);
  change('photos/e', 'other');
  expect(await eventsWithin(2, /pull/)).toEqual([
    expect.stringMatching('automatic pull of photos a$'),
    expect.stringMatching('automatic pull of films b c$'),
  ]);
  // What concerns no profile, like music/d or the object in the other bucket, has no pull to wait
  // for and is removed as well.
  expect(messages).toEqual([]);
});

test('a message stays for a profile that cannot pull now', async () => {
  arm('photos', queue);
  arm('films', { ...queue, transferWindowStartHour: 13, transferWindowEndHour: 14 });
  await eventsWithin(2);
  const left = () => messages.map(({ MessageId }) => MessageId);

  // Nobody can take anything.
  const isBusy = vi.spyOn(syncs.parts.engine, 'isBusy').mockImplementation((id) => id === 'photos');
  for (const key of ['photos/a', 'films/b']) change(key);
  expect(await eventsWithin(100)).toEqual([]);
  isBusy.mockReturnValue(false);
  expect(await eventsWithin(2, /pull/)).toEqual([expect.stringMatching('of photos a$')]);
  expect(left()).toEqual(['films/b']);
  expect(await eventsWithin(3600, /films b$/)).toHaveLength(1);
  expect(left()).toEqual([]);

  // Something else was begun while the queue was asked.
  syncs.pull = () => ({ ok: false, error: 'A sync is in progress for this profile.' });
  change('photos/c');
  // The message comes back about once a minute, so more than five times. It still stays, because a
  // pull that the engine refuses is not counted as a failed try.
  await eventsWithin(600);
  expect(left()).toEqual(['photos/c']);
});

test('a pull that fails is tried five times, and one that cannot succeed once', async () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  arm('photos', queue);
  await eventsWithin(2);
  syncs.pull = (_, paths = []) => ({
    pathOutcomes: Object.fromEntries(
      paths.map((path) => [path, path === 'a' ? 'transient-failure' : 'permanent-failure']),
    ),
  });
  change('photos/a');
  // Both messages arrive in one look and concern the same profile, so the first pull names both
  // paths. Then b is done with, while a returns after each hidden minute for four more tries.
  change('photos/b');
  expect(await eventsWithin(600, /pull/)).toEqual([
    expect.stringMatching(' a b$'),
    ...Array(4).fill(expect.stringMatching(' a$')),
  ]);
  expect(messages).toEqual([]);
  expect(warn.mock.calls).toEqual([
    ['[folderSyncEngine] Dropping S3 event message for a after 5 failed pull attempts'],
  ]);
});

test('a queue that cannot be reached is asked less and less often, and each card tells why now and then', async () => {
  failure = 'No access.';
  arm('photos', queue);
  arm('films', queue);
  const events = await eventsWithin(400, /look|queue/);
  const looks = events.filter((each) => each.endsWith('look')).map((each) => Number.parseInt(each, 10));
  // The pause doubles with each failure in a row: 1, 2, 4, 8, 16 and 32 s, then 60 instead of 64.
  // The tenth failure falls at 243 s, which is when the cards are told again.
  expect(looks).toEqual([0, 1, 3, 7, 15, 31, 63, 123, 183, 243, 303, 363]);
  const message = 'S3 event queue polling failed: No access.';
  expect(events.filter((each) => !each.endsWith('look'))).toEqual([
    `0: photos: ${message}`,
    `0: films: ${message}`,
    `243: photos: ${message}`,
    `243: films: ${message}`,
  ]);
});

test.for<[string, () => void]>([
  ['who may change nothing', () => syncs.setReadOnly(true)],
  [
    'a compatible server',
    () => syncs.session.signIn({ accessKeyId: 'a', secretAccessKey: 'b' }, 'https://own.example'),
  ],
])('no queue is read for %s', async ([, begin]) => {
  // Comes before arming, because arm looks at the endpoint to decide whether there is a queue to
  // listen to.
  begin();
  arm('photos', { autoPullEnabled: true, ...queue });
  change('photos/a');
  // The second turn would come at 300 s, so one pull is all that fits.
  expect(await eventsWithin(200)).toEqual(pullsAt(0));
});

test('nothing is removed from a queue that nobody listens to any more', async () => {
  arm('photos', queue);
  await eventsWithin(2);
  const held = Promise.withResolvers<void>();
  // Holds the pull open, so that disarming falls between its beginning and the removal of the
  // message.
  vi.spyOn(syncs.parts.engine, 'pullProfile').mockImplementation(async (_, __, paths = []) => {
    log(`${paths}`);
    await held.promise;
    return { ok: true, pathOutcomes: { a: 'succeeded' } } as never;
  });
  change('photos/a');
  expect(await eventsWithin(2, /a$/)).toHaveLength(1);
  pulls.disarm('photos');
  held.resolve();
  // Long enough for the message to become visible again, so a listener still at work would show by
  // another pull.
  expect(await eventsWithin(200)).toEqual([]);
  expect(messages).toHaveLength(1);
});
