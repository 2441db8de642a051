/*
 * Checks with a real thread that questions are answered in order, can be taken back, and all fail
 * when the thread dies. The tests share one `AnsweringThread`, which is ended after each test and
 * started again by the next question.
 */
import { afterEach, expect, test } from 'vitest';
import { AnsweringThread } from './answeringThread.ts';
import type { testAnswers } from './testThread.ts';

const thread = new AnsweringThread<typeof testAnswers>(new URL('./testThread.ts', import.meta.url));
afterEach(() => thread.end());

test('answers one question after another, with its news, and fails with the whole error', async () => {
  const heard: (string | number)[] = [];
  const onNews = (news: string) => heard.push(news);
  const answers = [1, 2].map((input) =>
    thread.ask('double', input, { onNews }).then((answer) => heard.push(answer)),
  );
  await Promise.all(answers);
  // Both were asked at once, yet 2 comes before "doubling 2": the second question is posted only
  // after the first answer.
  expect(heard).toEqual(['doubling 1', 2, 'doubling 2', 4]);
  await expect(thread.ask('fail', 'ODD')).rejects.toMatchObject({
    name: 'TypeError',
    message: 'It did not work',
    code: 'ODD',
  });
});

test('does not ask what was taken back, and drops the answer to what is being answered', async () => {
  const heard: string[] = [];
  const onNews = (news: string) => heard.push(news);
  const stop = new AbortController();
  const first = thread.ask('double', 1, { onNews, signal: stop.signal });
  const second = thread.ask('double', 2, { onNews, signal: stop.signal });
  const third = thread.ask('double', 3, { onNews });
  // The first question is already posted, so its news still arrives; the second only waits in the
  // queue and is never posted.
  stop.abort(new Error('Not wanted any more'));
  await expect(first).rejects.toThrow('Not wanted any more');
  await expect(second).rejects.toThrow('Not wanted any more');
  expect(await third).toBe(6);
  expect(heard).toEqual(['doubling 1', 'doubling 3']);
});

test('fails all that wait when it dies, and starts anew with the next question', async () => {
  // The second question waits behind the first and is rejected with it, without being posted.
  const outcomes = await Promise.allSettled([thread.ask('die', undefined as never), thread.ask('double', 1)]);
  expect(outcomes.map(({ status }) => status)).toEqual(['rejected', 'rejected']);
  expect(await thread.ask('double', 4)).toBe(8);
});
