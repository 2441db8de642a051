/*
 * Queues the files that a visitor chose and keeps the summary in step with them. add() turns away
 * what breaks the limits and gives each remaining file a row; the rows report back through
 * callbacks, and each report runs #update(), which starts waiting rows and rewrites the text. No
 * totals are stored: the numbers come from the states in #rows.
 */
import { describeSize } from '../describeLimits.ts';
import type { PageContent } from '../pageContent.ts';
import { FileRow } from './fileRow.ts';
import { typeOf } from './fileType.ts';

/** More at once make none of them faster. */
const lanes = 3;

/** The files that were chosen: it sends a few at a time, and says how far all are. */
export class UploadList {
  readonly #list: HTMLElement;
  readonly #summary: HTMLElement;
  readonly #content: PageContent;
  #rows: FileRow[] = [];

  constructor(list: HTMLElement, summary: HTMLElement, content: PageContent) {
    this.#list = list;
    this.#summary = summary;
    this.#content = content;
  }

  get isBusy(): boolean {
    return this.#count('waiting', 'sending') > 0;
  }

  /** Answers why some files were not taken. */
  add(files: readonly File[]): string[] {
    const { maxFiles, maxSizeBytes, allowedContentTypes: types } = this.#content;
    const refused: string[] = [];
    for (const file of files) {
      // An entry is a beginning, so “image/” lets “image/png” through; an empty list lets any type
      // through.
      const fits = !types.length || types.some((type) => typeOf(file).startsWith(type));
      if (file.size > maxSizeBytes)
        refused.push(`“${file.name}” is too large: ${describeSize(maxSizeBytes)} is the most.`);
      else if (!fits) refused.push(`“${file.name}” is not one of the file types that are accepted here.`);
      else if (maxFiles && this.#rows.length - this.#count('failed') >= maxFiles) {
        // Failed rows give their place back: with maxFiles 5 and 6 rows of which 2 failed, 4 count
        // and one more fits. One message stands for all the files left over, so the loop ends
        // here.
        refused.push(`No more than ${maxFiles} ${maxFiles === 1 ? 'file' : 'files'} can be sent from here.`);
        break;
      } else this.#append(file);
    }
    this.#update();
    return refused;
  }

  #append(file: File): void {
    const row: FileRow = new FileRow(file, this.#content, {
      onChange: () => this.#update(),
      onRemove: () => {
        this.#rows = this.#rows.filter((other) => other !== row);
        this.#update();
      },
    });
    this.#rows.push(row);
    this.#list.append(row.element);
  }

  #count(...states: FileRow['state'][]): number {
    return this.#rows.filter(({ state }) => states.includes(state)).length;
  }

  #update(): void {
    const free = lanes - this.#count('sending');
    // With 2 rows sending, 1 lane is free and the first waiting row takes it. A negative number
    // would make slice() count from the end.
    const next = this.#rows.filter(({ state }) => state === 'waiting').slice(0, Math.max(0, free));
    for (const row of next) void row.send();
    const [sent, failed, all] = [this.#count('sent'), this.#count('failed'), this.#rows.length];
    this.#summary.classList.toggle('done', all > 0 && sent === all);
    if (!all) this.#summary.textContent = '';
    else if (sent === all) this.#summary.textContent = this.#summary.dataset.done ?? '';
    else
      this.#summary.textContent = `${sent} of ${all} ${all === 1 ? 'file' : 'files'} sent${failed ? `, ${failed} failed` : ''}.`;
  }
}
