import { decode, encode } from '@corvane/bridge/wire.ts';
import type { Protocol } from 'devtools-protocol';
import type { Session } from '../browser/browser.ts';
import type { Notice } from '../browser/devToolsPipe.ts';
import { type Content, notFound } from './content.ts';
import { answerFilePaths } from './filePaths.ts';
import { type Frame, Frames } from './frames.ts';
import type { EditCommand, Failure, FromPage, PageNotice, ToPage } from './messages.ts';
import { ReplyBlobs } from './replyBlobs.ts';

/** The address that every page of the program has; no such host exists outside it. */
export const pageOrigin = 'https://corvane.localhost';

/** The names under which a page's door finds its sending function and leaves its receiving one. */
export const sendName = 'corvaneSend';
export const receiveName = 'corvaneReceive';

/** Events cross together: a message of its own costs five times as much as a place in one. */
const eventsAtOnce = 100;
const eventInterval = 16;

/** Who asks: the page and the frame in it, both comparable by identity. */
export interface RequestEvent {
  readonly channel: string;
  readonly page: Page;
  readonly frame: Frame | null;
}

interface PageOptions {
  /** Answers what the page asks for. */
  requests: { answer(event: RequestEvent, input: unknown): Promise<unknown> };
  content: Content;
  /** Runs before every document of the page. */
  script: string;
  /** Whether the page's own scripts run. */
  scripts: boolean;
}

/** How a process of the browser ended. */
export interface GoneProcess {
  reason: string;
  exitCode: number;
}

/** What a page tells its window. */
interface PageEvents {
  onNotice(notice: PageNotice): void;
  onLoaded(): void;
  onCrashed(details: GoneProcess): void;
  /** The user closes the window; answers whether it may close. */
  onClosing(): boolean;
}

/** The web page of one window: what it may load, whom it may ask, and what is pushed to it. */
export class Page {
  readonly #options: PageOptions;
  readonly #events: PageEvents;
  #session: Session | undefined;
  #frames: Frames | undefined;
  #destroyed = false;
  #leaving = false;
  readonly #blobs = new ReplyBlobs();
  /** The events that are about to cross. */
  readonly #waiting: string[] = [];
  #waitingTimer: NodeJS.Timeout | undefined;
  /** The page shows a document that it was told to load, not the empty one that its window opened with. */
  #started = false;

  constructor(options: PageOptions, events: PageEvents) {
    this.#options = options;
    this.#events = events;
  }

  /** The frame of the document that the page shows now; a reload makes a new one. */
  get mainFrame() {
    return this.#frames?.main ?? null;
  }

  get isDestroyed(): boolean {
    return this.#destroyed;
  }

  /** Whether another document is about to take the place of the one that the page shows. */
  get isLoading(): boolean {
    return !this.#started || this.#leaving;
  }

  /** Pushes an event to the page; nothing happens when the page is gone. */
  send(channel: string, ...values: unknown[]): void {
    if (!this.#session) return;
    this.#waiting.push(hearing(['event', channel, values]));
    if (this.#waiting.length >= eventsAtOnce) this.#sendWaiting();
    else this.#waitingTimer ??= setTimeout(() => this.#sendWaiting(), eventInterval);
  }

  /** Keeps all input from the page's document, or no longer. */
  cover(isCovered: boolean): void {
    this.#tell(['covered', isCovered]);
  }

  /** Takes over the browser's page and makes it ready for `load`. */
  async open(session: Session): Promise<void> {
    this.#session = session;
    this.#frames = new Frames(session.targetId);
    const { script, scripts } = this.#options;
    await Promise.all([
      session.send('Page.enable', {}),
      session.send('Fetch.enable', { patterns: [{ urlPattern: '*' }] }),
      session.send('Runtime.addBinding', { name: sendName }),
      session.send('Page.addScriptToEvaluateOnNewDocument', { source: script }),
      session.send('Runtime.enable'),
      ...(scripts ? [] : [session.send('Emulation.setScriptExecutionDisabled', { value: true })]),
    ]);
  }

  /** Loads an address in place of what the page shows. */
  async load(address: string): Promise<void> {
    this.#leaving = true;
    const { errorText } = await this.#need().send('Page.navigate', { url: address });
    if (errorText) throw new Error(`The page could not be loaded (${errorText}).`);
  }

  async reload(): Promise<void> {
    this.#leaving = true;
    await this.#need().send('Page.reload', {});
  }

  /** Does it to the text that has the focus, as the browser's own keys do. */
  async edit(command: EditCommand): Promise<void> {
    const key = { key: 'Unidentified', commands: [command] };
    await this.#need().send('Input.dispatchKeyEvent', { type: 'rawKeyDown', ...key });
    await this.#need().send('Input.dispatchKeyEvent', { type: 'keyUp', key: key.key });
  }

  /** The page's session, for what only its window does. */
  get session(): Session | undefined {
    return this.#session;
  }

  gone(): void {
    this.#destroyed = true;
    this.#clear();
    this.#session = undefined;
  }

  take(notice: Notice): void {
    if (this.#destroyed) return;
    const frames = this.#frames!;
    switch (notice.method) {
      case 'Runtime.bindingCalled':
        if (notice.params.name === sendName) this.#hear(notice.params);
        break;
      case 'Runtime.executionContextCreated':
        frames.contextCreated(notice.params);
        break;
      case 'Runtime.executionContextDestroyed':
        frames.contextDestroyed(notice.params);
        break;
      case 'Page.frameAttached':
        frames.attached(notice.params);
        break;
      case 'Page.frameDetached':
        frames.removed(notice.params);
        break;
      case 'Fetch.requestPaused':
        void this.#serve(notice.params);
        break;
      case 'Page.windowOpen':
        this.#events.onNotice({ kind: 'leave', url: notice.params.url });
        break;
      case 'Runtime.executionContextsCleared':
        this.#clear();
        break;
      case 'Page.frameNavigated':
        this.#started ||= notice.params.frame.url !== this.#session?.address;
        break;
      case 'Page.loadEventFired':
        if (this.#started) this.#loaded();
        break;
      case 'Page.javascriptDialogOpening':
        this.#answerDialog(notice.params);
        break;
      case 'Debugger.paused':
        void answerFilePaths(this.#need(), notice.params);
        break;
      case 'Target.targetCrashed':
        this.#clear();
        this.#events.onCrashed({ reason: notice.params.status, exitCode: notice.params.errorCode });
        break;
    }
  }

  /** The page's documents are gone, and with them whoever would fetch a reply's Blobs. */
  #clear(): void {
    this.#frames?.cleared();
    this.#blobs.clear();
    this.#waiting.length = 0;
  }

  #need(): Session {
    if (!this.#session) throw new Error('The window is gone.');
    return this.#session;
  }

  #loaded(): void {
    this.#leaving = false;
    const { send } = this.#need();
    // Nothing lies before the first page, and the browser asks before closing only once the page was used.
    send('Page.resetNavigationHistory').catch(() => {});
    send('Runtime.evaluate', { expression: '0', userGesture: true }).catch(() => {});
    this.#events.onLoaded();
  }

  /** The page itself shows no such box; the browser asks whether the page may be left. */
  #answerDialog({ type }: Protocol.Page.JavascriptDialogOpeningEvent): void {
    const accept = type === 'beforeunload' && (this.#leaving || this.#events.onClosing());
    this.#session?.send('Page.handleJavaScriptDialog', { accept }).catch(() => {});
  }

  #hear({ payload, executionContextId }: Protocol.Runtime.BindingCalledEvent): void {
    const message = decode(payload) as FromPage;
    const frame = this.#frames!.ofContext(executionContextId);
    if (message[0] === 'notice') this.#notice(message[1]);
    else void this.#answer(message, frame, executionContextId);
  }

  #notice(notice: PageNotice): void {
    if (notice.kind === 'files') {
      const answered = notice.expected
        ? this.#session?.send('Debugger.enable', {})
        : this.#session?.send('Debugger.disable');
      answered?.catch(() => {});
    } else this.#events.onNotice(notice);
  }

  async #answer(
    [, id, channel, input]: Extract<FromPage, readonly ['request', ...unknown[]]>,
    frame: ReturnType<Frames['ofContext']>,
    contextId: number,
  ): Promise<void> {
    try {
      const value = await this.#options.requests.answer({ channel, page: this, frame }, input);
      // Its Blobs would be kept for nobody.
      if (frame?.detached) return;
      this.#tell(['reply', id, ...this.#blobs.layAside(value)], contextId);
    } catch (error) {
      this.#tell(['failure', id, asFailure(error)], contextId);
    }
  }

  /** Says something to the document of a context, or to the current one, after all events so far. */
  #tell(message: ToPage, contextId?: number): void {
    this.#sendWaiting();
    this.#run(hearing(message), contextId);
  }

  #sendWaiting(): void {
    clearTimeout(this.#waitingTimer);
    this.#waitingTimer = undefined;
    if (this.#waiting.length > 0) this.#run(this.#waiting.splice(0).join(';'));
  }

  #run(expression: string, contextId = this.#frames?.mainContextId): void {
    if (!this.#session || contextId === undefined) return;
    this.#session.send('Runtime.evaluate', { expression, contextId, silent: true }).catch(() => {
      // The document has gone meanwhile, and with it whoever waited for this.
    });
  }

  /** The one place where the page's loading is decided: the program's own content, and nothing else. */
  async #serve({ requestId, request, resourceType }: Protocol.Fetch.RequestPausedEvent): Promise<void> {
    const session = this.#session;
    if (!session) return;
    try {
      const url = new URL(request.url);
      if (url.origin === pageOrigin) {
        const { status, headers, body } =
          (await this.#blobs.take(url.pathname)) ?? (await this.#options.content(url).catch(() => notFound));
        await session.send('Fetch.fulfillRequest', {
          requestId,
          responseCode: status,
          responseHeaders: Object.entries(headers).map(([name, value]) => ({ name, value })),
          body: body.toString('base64'),
        });
      } else if (url.protocol === 'data:' || url.protocol === 'blob:') {
        await session.send('Fetch.continueRequest', { requestId });
      } else if (resourceType === 'Document') {
        // "No content" leaves the page as it is, where an error would take its place.
        await session.send('Fetch.fulfillRequest', { requestId, responseCode: 204 });
        this.#events.onNotice({ kind: 'leave', url: request.url });
      } else {
        await session.send('Fetch.failRequest', { requestId, errorReason: 'BlockedByClient' });
      }
    } catch {
      // The page was left or closed before it could be answered.
    }
  }
}

/**
 * The expression that brings a message to the page's door. With the text inside it the browser is several times faster
 * than with a function's argument.
 */
const hearing = (message: ToPage) => `${receiveName}(${JSON.stringify(encode(message))})`;

function asFailure(error: unknown): Failure {
  if (!(error instanceof Error)) return { name: 'Error', message: String(error) };
  const { name, message, code } = error as Error & { code?: unknown };
  return { name, message, ...(typeof code === 'string' || typeof code === 'number' ? { code } : {}) };
}
