/*
 * Gives a thread three handlers to answer with: one tells news before a delayed result, one throws
 * with a code, one exits.
 */
import { setTimeout as delay } from 'node:timers/promises';
import { answerQuestions } from './answerQuestions.ts';

/** For the tests of threads that answer. */
export const testAnswers = {
  async double(input: number, tell: (news: string) => void) {
    tell(`doubling ${input}`);
    await delay(1);
    return input * 2;
  },
  fail(code: string): never {
    throw Object.assign(new TypeError('It did not work'), { code });
  },
  die(): never {
    process.exit(1);
  },
};

answerQuestions(testAnswers);
