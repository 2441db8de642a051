/*
 * Shows one chosen file on the upload page and sends it when told to. The row never starts by
 * itself: it waits until its owner calls `send`, and "Try again" merely sets it back to waiting
 * and tells the listener. `#show` keeps `state`, which the owner can read, in step with what is
 * visible.
 */
import { describeSize } from '../describeLimits.ts';
import type { PageContent } from '../pageContent.ts';
import { keyFor } from './keyFor.ts';
import { sendFile } from './sendFile.ts';

/**
 * `onChange` tells that a row waits again or has ended, `onRemove` that it has left the page.
 */
interface Listener {
  onChange(): void;
  onRemove(): void;
}

/** One file on its way, as it stands on the page. */
export class FileRow {
  readonly element = document.createElement('li');
  state: 'waiting' | 'sending' | 'sent' | 'failed' = 'waiting';
  readonly #file: File;
  readonly #key: string;
  readonly #content: PageContent;
  readonly #listener: Listener;
  readonly #progress = document.createElement('progress');
  readonly #status = make('span', 'status', 'Waiting');
  readonly #again = make('button', 'again', 'Try again');
  readonly #remove = make('button', 'remove', '×');
  readonly #stop = new AbortController();

  constructor(file: File, content: PageContent, listener: Listener) {
    this.#file = file;
    // Made once per row, so another try sends to the same key.
    this.#key = keyFor(content.keyPrefix, file.name);
    this.#content = content;
    this.#listener = listener;
    // A progress element needs a maximum above 0, which an empty file would not give.
    this.#progress.max = Math.max(1, file.size);
    this.#progress.value = 0;
    this.#progress.setAttribute('aria-label', `Progress of ${file.name}`);
    this.#again.hidden = true;
    this.#again.setAttribute('aria-label', `Try again: ${file.name}`);
    this.#again.onclick = () => {
      this.#show('waiting', 'Waiting');
      listener.onChange();
    };
    this.#remove.setAttribute('aria-label', `Cancel ${file.name}`);
    this.#remove.onclick = () => {
      // Aborts first, so that a `send` still under way sees the signal and keeps quiet.
      this.#stop.abort();
      this.element.remove();
      listener.onRemove();
    };
    const name = make('span', 'name', file.name);
    name.title = file.name;
    this.element.append(name, this.#status, this.#progress, this.#again, this.#remove);
    this.#show('waiting', 'Waiting');
  }

  async send(): Promise<void> {
    const size = describeSize(this.#file.size);
    this.#show('sending', `0 % of ${size}`);
    // Resolves to the text of a failure, or to nothing when the file has arrived.
    const failure = await sendFile(this.#file, this.#key, this.#content, {
      signal: this.#stop.signal,
      onProgress: (sent) => {
        this.#progress.value = sent;
        // Rounded down, so 100 appears only when everything is sent: 1535 of 1536 bytes show 99.
        const percent = Math.floor((sent / Math.max(1, this.#file.size)) * 100);
        this.#status.textContent = `${percent} % of ${size}`;
      },
      onPause: (reason) => {
        this.#status.textContent = reason;
      },
    });
    // The row is gone and `onRemove` has been called, so there is no result left to show or
    // report.
    if (this.#stop.signal.aborted) return;
    if (failure) this.#show('failed', failure);
    else this.#show('sent', `Sent, ${size}`);
    this.#listener.onChange();
  }

  #show(state: FileRow['state'], status: string): void {
    this.state = state;
    this.element.className = state;
    this.#status.textContent = status;
    this.#again.hidden = state !== 'failed';
    this.#remove.hidden = state === 'sent';
    this.#progress.hidden = state === 'sent' || state === 'failed';
  }
}

function make<Tag extends 'span' | 'button'>(tag: Tag, className: string, text: string) {
  const made = document.createElement(tag);
  made.className = className;
  made.textContent = text;
  // Without a type, a button inside a form would submit it.
  if (made instanceof HTMLButtonElement) made.type = 'button';
  return made;
}
