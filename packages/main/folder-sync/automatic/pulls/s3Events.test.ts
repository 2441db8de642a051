/*
 * Feeds message bodies through parseS3EventMessage and hands the events to pathsForS3Events, so
 * parsing, decoding and prefix matching are tested as one chain. Unreadable input has to end in an
 * empty list and not in an exception.
 */
import { expect, test } from 'vitest';
import { parseS3EventMessage, pathsForS3Events } from './s3Events.ts';

const record = (key: unknown, name: unknown = 'photos') => ({
  eventName: 'ObjectCreated:Put',
  s3: { bucket: { name }, object: { key } },
});
const bodyOf = (...Records: unknown[]) => JSON.stringify({ Records });
const inCopy = { bucketName: 'photos', s3Prefix: 'copy' };

// Keys arrive URL-encoded: 'copy/a%2Bb+c%C3%A4.txt' has its plus turned into a space before %2B
// becomes a real plus, which gives 'a+b cä.txt'. The composed spelling comes first in each result,
// and the raw one follows only where it differs.
test.for<[string, string | undefined, string[]]>([
  ['a file', bodyOf(record('copy/a%2Bb+c%C3%A4.txt')), ['a+b cä.txt']],
  ['several, each once', bodyOf(record('copy/a'), record('copy/b/c'), record('copy/a')), ['a', 'b/c']],
  ['what comes by way of a topic', JSON.stringify({ Message: bodyOf(record('copy/a')) }), ['a']],
  ['both spellings of a letter', bodyOf(record('copy/a%CC%88')), ['\u00e4', 'a\u0308']],
  ['nothing for another bucket', bodyOf(record('copy/a', 'films')), []],
  ['nothing outside of the prefix', bodyOf(record('copy2/a'), record('copy/')), []],
  ['only what can be read', bodyOf(null, record(1), record('copy/%'), {}, record('copy/a')), ['a']],
  ['nothing for a test', JSON.stringify({ Event: 's3:TestEvent', Records: [record('copy/a')] }), []],
  ['nothing for other texts', 'Hello', []],
  ['nothing for none', undefined, []],
])('messages of a bucket name %s', ([, body, paths]) => {
  expect(pathsForS3Events(inCopy, parseS3EventMessage(body))).toEqual(paths);
});

test('a profile of the whole bucket hears of every object, and one with a wrong prefix of none', () => {
  const events = parseS3EventMessage(bodyOf(record('copy/a')));
  expect(pathsForS3Events({ ...inCopy, s3Prefix: '' }, events)).toEqual(['copy/a']);
  expect(pathsForS3Events({ ...inCopy, s3Prefix: '../copy' }, events)).toEqual([]);
});
