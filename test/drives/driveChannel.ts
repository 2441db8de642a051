/*
 * Carries requests to the program and its answers back as lines of JSON. Each request gets a
 * number under which its promise waits, and the answer with that number settles it, in whatever
 * order answers come. Notices of a change arrive on the same stream and go to the callback. When
 * the stream closes, all that still wait are refused as OFFLINE.
 */
import type { Readable, Writable } from 'node:stream';
import type { DriveErrorCode } from '../../packages/main/native-drive/engine/driveError.ts';

/** What the program has refused. */
export class RefusedError extends Error {
  readonly code: DriveErrorCode;

  constructor({ code, message }: { code: DriveErrorCode; message: string }) {
    super(message);
    this.code = code;
  }
}

interface Message {
  id?: number;
  result?: object;
  error?: { code: DriveErrorCode; message: string };
  method?: string;
}

/** Asks the program for one drive, over the pipes or the socket that join the two. */
export class DriveChannel {
  readonly #output: Writable;
  readonly #waiting = new Map<number, PromiseWithResolvers<object>>();
  #lastId = 0;
  /**
   * The start of a line whose end has not come yet. After '{"id":1}\n{"id"' it holds '{"id"'.
   */
  #rest = '';

  constructor(input: Readable, output: Writable, onChanged: () => void) {
    this.#output = output;
    // Without a listener a broken pipe would end the process.
    output.on('error', () => {});
    input.setEncoding('utf8').on('data', (text: string) => {
      const lines = (this.#rest + text).split('\n');
      this.#rest = lines.pop()!;
      for (const line of lines) this.#hear(JSON.parse(line), onChanged);
    });
    input.on('close', () => {
      const gone = new RefusedError({ code: 'OFFLINE', message: 'Corvane has gone.' });
      for (const { reject } of this.#waiting.values()) reject(gone);
      this.#waiting.clear();
    });
  }

  async ask<Result extends object>(method: string, params: object = {}): Promise<Result> {
    const id = ++this.#lastId;
    const answer = Promise.withResolvers<Result>();
    // Entered before the request is written, so that its answer finds it.
    this.#waiting.set(id, answer as unknown as PromiseWithResolvers<object>);
    this.#output.write(`${JSON.stringify({ id, method, params })}\n`);
    return await answer.promise;
  }

  /**
   * A notice without an id gets 0, which matches no request, as those count from 1.
   */
  #hear({ id = 0, result, error, method }: Message, onChanged: () => void): void {
    if (method === 'drive.changed') onChanged();
    const answer = this.#waiting.get(id);
    this.#waiting.delete(id);
    if (error) answer?.reject(new RefusedError(error));
    else answer?.resolve(result ?? {});
  }
}
