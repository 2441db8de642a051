/*
 * Checks when a function's own output could start it again. Each case changes a common base, a
 * handler that writes under "processed/" and listens to created objects, and compares the whole
 * verdict. A last test covers how folders are picked out of a program's texts.
 */
import { expect, test } from 'vitest';
import { detectRecursiveTrigger, extractWritePrefixes } from './recursion.ts';

const events = ['s3:ObjectCreated:*'];
const code = 's3.put_object(Bucket=bucket, Key="processed/" + name)';

// With "proc" as prefix, "processed/" begins with it and the risk is high; with "uploads/" it does
// not.
test.each([
  ['writes elsewhere', { prefix: 'uploads/' }, 'none', undefined],
  [
    'writes where it listens',
    { prefix: 'proc' },
    'high',
    'The handler writes under "processed/", which is inside the trigger prefix "proc".',
  ],
  [
    'listens to the whole bucket',
    { outputPrefix: 'out/', suffix: '.jpg' },
    'high',
    'The trigger has no prefix filter and the handler writes under "out/" in the same bucket; outputs ending in ".jpg" invoke the function again.',
  ],
  [
    'may write anywhere',
    {},
    'possible',
    'The handler writes objects and the trigger has no prefix filter, so its own output can invoke it again.',
  ],
  ['listens to removals', { events: ['s3:ObjectRemoved:*'] }, 'none', undefined],
  ['only reads', { code: 's3.get_object()' }, 'none', undefined],
  [
    'only reads, with a role that may write',
    { code: '', extraActions: ['s3:PutObject'] },
    'possible',
    expect.any(String),
  ],
])('a function that %s', (_, more, risk, reason) => {
  // `more` comes last so that a case can replace the events or the code.
  const verdict = detectRecursiveTrigger({ events, code, ...more });
  expect(verdict).toEqual({
    risk,
    reasons: reason ? [reason] : [],
    suggestions: reason ? [expect.any(String)] : [],
  });
});

test('keys are told from addresses', () => {
  // A colon before the first slash rules out the URL and the ARN. The two "thumbs/" texts give one
  // entry.
  const texts = '"https://x.example/a" \'thumbs/\' `thumbs/${name}` "arn:aws:s3:::b/c" "./app.js"';
  expect(extractWritePrefixes(texts)).toEqual(['thumbs/', './']);
});
