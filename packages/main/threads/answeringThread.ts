import { Worker } from 'node:worker_threads';
import type { Answers, FromAnsweringThread, Question } from './messages.ts';
import { smallHeap } from './smallHeap.ts';

/** How long a thread waits for the next question, in milliseconds: each takes up 20 MB and more. */
const longestIdle = 30_000;

interface Waiting extends Question {
  ended: PromiseWithResolvers<unknown>;
  onNews?: ((news: never) => void) | undefined;
}

interface AskOptions<News> {
  /** Takes a question back: it is not asked any more, or its answer is dropped. */
  signal?: AbortSignal | undefined;
  onNews?(news: News): void;
}

/**
 * A thread of its own that answers questions one after another. Its script calls `answerQuestions`. It starts with the first
 * question, ends when there has been none for a while, and starts anew with the next.
 */
export class AnsweringThread<Known extends Answers> {
  readonly #script: URL;
  #worker: Worker | undefined;
  /** The first one is being answered. */
  #questions: Waiting[] = [];
  #idle: NodeJS.Timeout | undefined;

  constructor(script: URL) {
    this.#script = script;
  }

  get isRunning(): boolean {
    return this.#worker !== undefined;
  }

  /** Fails as the thread does, and when that ends before it has answered. */
  async ask<Name extends keyof Known & string>(
    name: Name,
    input: Parameters<Known[Name]>[0],
    { signal, onNews }: AskOptions<Parameters<Parameters<Known[Name]>[1]>[0]> = {},
  ): Promise<Awaited<ReturnType<Known[Name]>>> {
    signal?.throwIfAborted();
    const question: Waiting = { name, input, onNews, ended: Promise.withResolvers() };
    const takeBack = () => {
      question.ended.reject(signal!.reason);
      // Its turn may have come: then the thread goes on to its end.
      if (question !== this.#questions[0])
        this.#questions = this.#questions.filter((other) => other !== question);
    };
    signal?.addEventListener('abort', takeBack);
    this.#questions.push(question);
    if (this.#questions.length === 1) this.#askNext();
    try {
      return (await question.ended.promise) as Awaited<ReturnType<Known[Name]>>;
    } finally {
      signal?.removeEventListener('abort', takeBack);
    }
  }

  /** Ends the thread, whatever it is at. */
  async end(): Promise<void> {
    const worker = this.#worker;
    this.#fail(new Error('The thread was ended.'));
    await worker?.terminate();
  }

  #askNext(): void {
    clearTimeout(this.#idle);
    const [question] = this.#questions;
    if (!question) {
      // An idle thread does not keep the program from ending.
      this.#worker?.unref();
      this.#idle = setTimeout(() => void this.end(), longestIdle).unref();
      return;
    }
    this.#worker ??= this.#start();
    this.#worker.ref();
    const { name, input } = question;
    try {
      this.#worker.postMessage({ name, input } satisfies Question);
    } catch (error) {
      // It holds what cannot go to another thread.
      this.#finish(() => question.ended.reject(error));
    }
  }

  #start(): Worker {
    const worker = new Worker(this.#script, { resourceLimits: smallHeap });
    const fail = (error: unknown) => {
      if (worker === this.#worker) this.#fail(error);
    };
    return worker
      .on('message', (message: FromAnsweringThread) => {
        if (worker === this.#worker) this.#hear(message);
      })
      .on('error', fail)
      .on('exit', () => fail(new Error('The thread has ended.')));
  }

  #hear(message: FromAnsweringThread): void {
    const { ended, onNews } = this.#questions[0]!;
    if (message.type === 'news') onNews?.(message.news as never);
    else if (message.type === 'answer') this.#finish(() => ended.resolve(message.answer));
    else this.#finish(() => ended.reject(Object.assign(message.error as object, message.members)));
  }

  #finish(settle: () => void): void {
    this.#questions.shift();
    settle();
    this.#askNext();
  }

  #fail(error: unknown): void {
    clearTimeout(this.#idle);
    this.#worker = undefined;
    const questions = this.#questions;
    this.#questions = [];
    for (const { ended } of questions) ended.reject(error);
  }
}
