import { randomBytes } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Shell, ShellWindow } from '@corvane/shell';
import { RequestRegistry } from '@corvane/shell/requests/registry.ts';
import { buildFolder } from '../../buildFolder.ts';
import { buildExecutionReviewHtml } from './buildExecutionReviewHtml.ts';
import { describeForMessageBox } from './describeForMessageBox.ts';
import {
  type DeveloperExecutionReviewRequest,
  describeExecution,
  type ExecutionReviewContent,
} from './executionReview.ts';
import { parseReviewDecision } from './reviewDecision.ts';

/** So long after the window has appeared nothing is approved: a click may have been meant for what was there before. */
const APPROVE_ARMING_MS = 700;

/** Lets nothing load and no script of the page run. What the shell adds to the page runs all the same. */
const policy =
  "default-src 'none'; style-src 'unsafe-inline'; font-src data:; form-action 'none'; base-uri 'none'";

/** What runs in the page: without it nothing there would hear a key. */
const bridge = `var corvaneBridge = {
  start(door) {
    addEventListener('keydown', (event) => {
      if (event.key === 'Escape') void door.invoke('cancel');
      // Held down since before the window came, it answers nothing.
      else if (event.key === 'Enter' && event.repeat) event.preventDefault();
    }, true);
  },
};`;

interface ExecutionReviewsOptions {
  windows: Pick<Shell['windows'], 'open' | 'on' | 'off' | 'colorScheme'>;
  dialogs: Pick<Shell['dialogs'], 'showMessageBox'>;
  getMainWindow(): ShellWindow | null;
  /** A time in milliseconds that only grows. */
  now?: () => number;
}

/** Shows the user what is to run, in a place that the program's own interface cannot reach. */
export class ExecutionReviews {
  readonly #options: ExecutionReviewsOptions;
  #activeReview: ShellWindow | undefined;

  constructor(options: ExecutionReviewsOptions) {
    this.#options = options;
  }

  /** Whether the user has approved it. It never fails, and the signal ends it as Escape does. */
  async confirmDeveloperExecution(
    request: DeveloperExecutionReviewRequest,
    signal: AbortSignal,
  ): Promise<boolean> {
    const content = describeExecution(request);
    try {
      return await this.#showExecutionReviewWindow(content, signal);
    } catch (error) {
      console.warn('[confirmDeveloperExecution] Review window unavailable; using native dialog:', error);
    }
    const { response } = await this.#options.dialogs.showMessageBox({
      ...describeForMessageBox(content),
      parent: this.#options.getMainWindow(),
      signal,
    });
    return response === 1;
  }

  /** Fails when the window cannot be shown. There is one at a time: what comes meanwhile is not approved. */
  async #showExecutionReviewWindow(content: ExecutionReviewContent, signal: AbortSignal): Promise<boolean> {
    const { windows, getMainWindow, now = () => performance.now() } = this.#options;
    const parent = getMainWindow() ?? undefined;
    const styles = await readFile(join(buildFolder, 'review', 'review.css'), 'utf8');
    const { width, height } = sizeFor(await parent?.bounds());
    if (signal.aborted) return false;
    if (this.#activeReview) {
      void this.#activeReview.show();
      return false;
    }
    const nonce = randomBytes(16).toString('hex');
    const page = buildExecutionReviewHtml(content, nonce, { styles, colorScheme: windows.colorScheme });
    const { promise: answer, resolve, reject } = Promise.withResolvers<boolean>();
    const cancel = () => resolve(false);
    const requests = new RequestRegistry();
    requests.handle('cancel', cancel);
    const window = windows.open({
      title: content.title,
      width,
      content: async () => ({
        status: 200,
        headers: { 'content-type': 'text/html; charset=utf-8', 'content-security-policy': policy },
        body: Buffer.from(page),
      }),
      requests,
      bridge,
      parent,
      private: true,
    });
    this.#activeReview = window;

    let armedAt = Number.POSITIVE_INFINITY;
    let isLoaded = false;
    const show = async () => {
      isLoaded = true;
      await window.reveal(height);
      armedAt = now() + APPROVE_ARMING_MS;
      await window.focus();
    };
    window.once('loaded', () => void show().catch(reject));
    window.on('leave', (address) => {
      const decision = parseReviewDecision(address, nonce);
      if (decision === 'cancel') cancel();
      else if (decision === 'approve' && now() >= armedAt) resolve(true);
    });
    window.once('crashed', () => (isLoaded ? cancel() : reject(new Error('Review renderer exited'))));
    window.once('closed', cancel);
    parent?.once('closed', cancel);
    signal.addEventListener('abort', cancel);
    const fail = (error: Error, failed: ShellWindow) => failed === window && reject(error);
    windows.on('failed', fail);
    try {
      return await answer;
    } finally {
      windows.off('failed', fail);
      signal.removeEventListener('abort', cancel);
      parent?.off('closed', cancel);
      this.#activeReview = undefined;
      void window.destroy();
    }
  }
}

/** As large as the main window allows, and no larger than a text is well read. */
function sizeFor(parent: { width?: number; height?: number } | undefined): { width: number; height: number } {
  const within = (least: number, most: number, size = most + 40) =>
    Math.min(Math.max(size - 40, least), most);
  return { width: within(560, 860, parent?.width), height: within(420, 820, parent?.height) };
}
