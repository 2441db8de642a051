/*
 * Speaks a protocol of JSON lines with one component over a pair of streams. Incoming bytes are
 * decoded and cut into lines, and no line waits for the answer to the one before, so answers may
 * come in another order and are matched by id. A hello has to succeed first: it checks the token
 * and binds the connection to a drive, a client kind and a way of naming items, which later calls
 * use. After drive.subscribe, changes from the engine are sent as well, until the connection
 * closes or is bound to another drive.
 */
import type { Readable, Writable } from 'node:stream';
import { StringDecoder } from 'node:string_decoder';
import { messageOf } from '../../errors/messageOf.ts';
import { isRecord } from '../../requests/isRecord.ts';
import type { NativeDriveEngine } from '../engine/driveEngine.ts';
import { DriveError } from '../engine/driveError.ts';
import type { OnProgress } from '../engine/sending.ts';
import { noteRefusal } from './issues.ts';
import { type ItemNames, pathNames, stableNames } from './itemNames.ts';
import { answerCall, type Call } from './methods.ts';
import { type Params, textOf } from './params.ts';
import { driveScopedToken, isSameToken } from './tokens.ts';

export const DRIVE_PROTOCOL_VERSION = 1;
/** In characters. */
const longestLine = 1024 * 1024;

/** The components that may connect: Finder's, Explorer's, and tests. */
const clientKinds = ['fileprovider', 'cloudfiles', 'test'] as const;
type DriveClientKind = (typeof clientKinds)[number];

export interface RpcServices {
  engine: NativeDriveEngine;
  getLaunchToken(): string;
  /** Hears of each component that has proven to be one. */
  onHello(driveId: string, client: DriveClientKind): void;
}

interface Bound {
  driveId: string;
  client: DriveClientKind;
  names: ItemNames;
}

type RequestId = string | number | undefined;

/** Answers a component's requests for one drive, each line by itself. */
export class DriveConnection {
  readonly #services: RpcServices;
  readonly #input: Readable;
  readonly #output: Writable;
  /**
   * Holds back the first bytes of a character that is split between two chunks, which would
   * otherwise be decoded as garbage.
   */
  readonly #decoder = new StringDecoder('utf8');
  #buffer = '';
  #bound: Bound | undefined;
  #unsubscribe: (() => void) | undefined;
  #isClosed = false;

  constructor(services: RpcServices, input: Readable, output: Writable) {
    this.#services = services;
    this.#input = input;
    this.#output = output;
    input.on('data', this.#receive);
    // Several of these may fire for one stream; close can run again without effect.
    for (const event of ['end', 'close', 'error']) input.on(event, this.close);
    // Without a listener, an error on the stream would be thrown, for instance when the other side
    // hangs up during a write.
    output.on('error', () => {});
  }

  /** Nothing is answered any more; what runs comes to its end. */
  readonly close = (): void => {
    this.#isClosed = true;
    this.#unsubscribe?.();
    this.#unsubscribe = undefined;
    this.#input.off('data', this.#receive);
  };

  readonly #receive = (bytes: Buffer): void => {
    this.#buffer += this.#decoder.write(bytes);
    const lines = this.#buffer.split('\n');
    // The last piece has no line feed yet and waits for the next chunk: after "a\nb", a is handled
    // and b is kept.
    this.#buffer = lines.pop()!;
    for (const line of lines) if (line.trim()) void this.#handle(line);
    if (this.#buffer.length <= longestLine) return;
    this.#buffer = '';
    // Has to go out before close, since #send stays silent once the connection is closed.
    this.#refuse(null, new DriveError('BAD_REQUEST', 'Message too large.'));
    this.close();
    this.#input.destroy();
  };

  async #handle(line: string): Promise<void> {
    let message: unknown;
    try {
      message = JSON.parse(line);
    } catch {
      this.#refuse(null, new DriveError('BAD_REQUEST', 'Invalid JSON.'));
      return;
    }
    // Valid JSON that is no record, such as null, is dropped without an answer.
    if (!isRecord(message)) return;
    const { id: given, method: named, params: sent } = message;
    // A request without a usable id still runs, but neither its result nor its error is sent.
    const id = typeof given === 'string' || typeof given === 'number' ? given : undefined;
    const method = typeof named === 'string' ? named : '';
    const params = isRecord(sent) ? sent : {};
    try {
      // Greeting does not wait for anything, so a hello has bound the connection before the next
      // line of the same chunk is handled.
      const result = method === 'hello' ? this.#greet(params) : await this.#answer(id, method, params);
      if (id !== undefined) this.#send({ id, result });
      // Comes after the answer, so that the anchor in it is written before the first change.
      if (method === 'drive.subscribe') this.#subscribe();
    } catch (error) {
      if (!(error instanceof DriveError) || error.code === 'INTERNAL')
        console.warn('[nativeDrive] rpc', method, messageOf(error));
      if (id !== undefined) this.#refuse(id, error);
    }
  }

  #greet(params: Params): object {
    const { engine, getLaunchToken, onHello } = this.#services;
    const token = textOf(params, 'token');
    const driveId = textOf(params, 'driveId', 64);
    const client = clientKinds.find((kind) => kind === params.client);
    if (!client) throw new DriveError('BAD_REQUEST', 'Unknown client.');
    const launchToken = getLaunchToken();
    // The token derived for this drive serves each kind of client. The launch token is tied to no
    // drive and is refused from cloudfiles.
    const isProven =
      isSameToken(token, driveScopedToken(launchToken, driveId)) ||
      (client !== 'cloudfiles' && isSameToken(token, launchToken));
    if (!isProven) throw new DriveError('NOT_AUTHENTICATED', 'Corvane restarted; reconnecting.');
    // Throws for an unknown drive before anything is bound, so an earlier binding stays as it was.
    const { displayName, readOnly } = engine.config(driveId);
    const names = client === 'fileprovider' ? stableNames(engine.stableIds(driveId)) : pathNames;
    // A repeated hello for the same drive keeps its subscription.
    if (this.#bound?.driveId !== driveId) this.#unsubscribe?.();
    this.#bound = { driveId, client, names };
    onHello(driveId, client);
    const anchor = names.anchor(engine.currentAnchor(driveId));
    return { protocol: DRIVE_PROTOCOL_VERSION, anchor, displayName, readOnly };
  }

  async #answer(id: RequestId, method: string, params: Params): Promise<object> {
    if (!this.#bound) throw new DriveError('NOT_AUTHENTICATED', 'Say hello first.');
    const { driveId, client, names } = this.#bound;
    // Progress names the request it belongs to, so a request without an id gets none.
    const tellsProgress = client === 'fileprovider' && id !== undefined;
    const onProgress = tellsProgress ? this.#progressOf(id) : undefined;
    const call: Call = { engine: this.#services.engine, driveId, names, params, onProgress };
    try {
      return await answerCall(method, call);
    } catch (error) {
      noteRefusal(method, call, error);
      throw error;
    }
  }

  /** Tells of each whole percentage once. */
  #progressOf(requestId: string | number): OnProgress {
    let last = -1;
    return (uploaded, total) => {
      // Of 200 bytes, 2 and 3 both give 1, so the second is not told. A total of zero counts as
      // 100, which avoids dividing zero by zero.
      const percentage = total === 0 ? 100 : Math.floor((uploaded / total) * 100);
      if (percentage <= last) return;
      last = percentage;
      this.#send({ method: 'drive.progress', params: { requestId, uploaded, total } });
    };
  }

  #subscribe(): void {
    if (this.#isClosed || this.#unsubscribe) return;
    const end = this.#services.engine.onChange((driveId, { anchor, containers, origin }) => {
      // What the drive itself has done, the component knows.
      if (driveId !== this.#bound?.driveId || origin === 'local') return;
      this.#send({ method: 'drive.changed', params: { anchor, containers } });
    });
    this.#unsubscribe = () => {
      end();
      this.#unsubscribe = undefined;
    };
  }

  #refuse(id: string | number | null, error: unknown): void {
    const code = error instanceof DriveError ? error.code : 'INTERNAL';
    this.#send({ id, error: { code, message: messageOf(error) || 'Unexpected error.' } });
  }

  #send(message: object): void {
    if (this.#isClosed || !this.#output.writable) return;
    this.#output.write(`${JSON.stringify(message)}\n`);
  }
}
