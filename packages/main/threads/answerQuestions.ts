/*
 * Hands each question from the parent thread to the answer of its name, and posts back its news
 * and one answer or failure.
 */
import { parentPort } from 'node:worker_threads';
import type { Answers, FromAnsweringThread, Question } from './messages.ts';

/** What the script of an `AnsweringThread` calls once. */
export function answerQuestions(answers: Answers): void {
  const post = (message: FromAnsweringThread) => parentPort!.postMessage(message);
  parentPort!.on('message', async ({ name, input }: Question) => {
    try {
      const tell = (news: unknown) => post({ type: 'news', news });
      // An answer that cannot be cloned throws here, and so goes back as a failure.
      post({ type: 'answer', answer: await answers[name]!(input as never, tell) });
    } catch (error) {
      post({ type: 'failure', error, members: { ...(error as object) } });
    }
  });
}
