/*
 * Tests the queue of reviews without any rendering. The helper creates it with stubs that record
 * plain questions and failures, and the tests call confirm and answer directly. A review is in the
 * list as soon as confirm returns its promise, so the tests read the list without waiting.
 */
import { expect, it } from 'vitest';
import type { BillableOperationRequest } from '../estimator/estimate.ts';
import { createReviews } from './reviews.ts';

/**
 * Without AWS the current Region is undefined, which is what makes confirm skip most reviews. The
 * stub for plain questions answers false, so a true result cannot have come from it.
 */
function setUp({ isAws = true } = {}) {
  const failures: unknown[] = [];
  const questions: unknown[] = [];
  const reviews = createReviews({
    currentRegion: () => (isAws ? 'eu-west-1' : undefined),
    async askPlainly(question) {
      questions.push(question);
      return false;
    },
    onFailure: (error) => failures.push(error),
  });
  const shown = () => reviews.list.getState().waiting[0]?.request.resource;
  return { ...reviews, failures, questions, shown };
}

it('shows reviews one after another, and gives each asker its own answer', async () => {
  const { confirm, answer, shown } = setUp();
  const answers = ['first', 'second', 'third'].map((resource) =>
    confirm({ operation: 's3-upload', resource }),
  );
  // The resource is read before answering, because the answer removes that review and moves the
  // next to the front.
  const seen = [true, false, true].map((approved) => {
    const resource = shown();
    answer(approved);
    return resource;
  });
  expect(seen).toEqual(['first', 'second', 'third']);
  expect(await Promise.all(answers)).toEqual([true, false, true]);
  expect(shown()).toBeUndefined();
  // A click that comes too late answers nobody.
  answer(true);
});

// Blank and missing Regions both fall back to the current one. The queue itself only trims; the
// lower case comes from the estimator.
it.each([
  [' US-EAST-1 ', 'us-east-1'],
  [' ', 'eu-west-1'],
  [undefined, 'eu-west-1'],
])('takes the Region "%s" for %s', (region, priced) => {
  const { confirm, list } = setUp();
  void confirm({ operation: 's3-upload', region });
  expect(list.getState().waiting[0]?.estimate.region).toBe(priced);
});

it('declines an operation that is not in the catalogue, and shows nothing', async () => {
  const { confirm, failures, shown } = setUp();
  const request = { operation: 's3-teleport', resource: 'x' } as unknown as BillableOperationRequest;
  expect(await confirm(request)).toBe(false);
  expect(shown()).toBeUndefined();
  expect(failures).toHaveLength(1);
});

const tagRemoval = {
  operation: 's3-object-mutation',
  resource: 's3://photos/a.jpg',
  details: ['Removes every tag from the object.'],
} as const;

// Operations on a compatible server pass unasked unless they are marked as a question of their
// own. Two cases still need a review, as they may be billed anywhere.
it.each<[asked: string, BillableOperationRequest]>([
  ['nothing', { operation: 's3-upload', region: 'us-east-1' }],
  ['nothing', tagRemoval],
  ['plainly', { ...tagRemoval, isOnlyQuestion: true }],
  ['for a review', { operation: 's3-compatible-request' }],
  ['for a review', { operation: 's3-copy', involvesOtherAccount: true }],
])('where AWS bills nothing, the user is asked %s for %o', async (asked, request) => {
  const { confirm, list, questions } = setUp({ isAws: false });
  const answer = confirm(request);
  expect(list.getState().waiting).toHaveLength(asked === 'for a review' ? 1 : 0);
  // Nobody answers this review, so awaiting its promise would hang the test.
  if (asked === 'for a review') return;
  expect(await answer).toBe(asked === 'nothing');
  const { resource, details } = tagRemoval;
  const title = 'Change S3 object or bucket metadata';
  expect(questions).toEqual(asked === 'plainly' ? [{ title, details: [resource, ...details] }] : []);
});
