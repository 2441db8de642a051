import './page.css';
import type { PageContent } from '../pageContent.ts';
import { acceptedBy } from './fileType.ts';
import { UploadList } from './uploadList.ts';

const element = <Kind extends HTMLElement>(id: string) => document.getElementById(id) as Kind;
const content: PageContent = JSON.parse(element('content').textContent);
const drop = element('drop');
const choose = element<HTMLInputElement>('choose');
const notice = element('notice');

const files = new UploadList(element('files'), element('summary'), content);

/** Takes the files that it can, and says why not the others. */
function add(chosen: readonly File[], others: readonly string[] = []): void {
  const refused = [...others, ...files.add(chosen)];
  notice.textContent = refused.join(' ');
}

function showEnd(): void {
  const left = Date.parse(content.endsAt) - Date.now();
  const hasEnded = left <= 0;
  element('ended').hidden = !hasEnded;
  drop.hidden = hasEnded;
  if (!hasEnded) setTimeout(showEnd, left);
}

for (const time of document.querySelectorAll('time')) {
  const options = { dateStyle: 'medium', timeStyle: 'short' } as const;
  time.textContent = new Date(time.dateTime).toLocaleString(undefined, options);
}
showEnd();
// A computer that slept has stopped its clocks.
document.addEventListener('visibilitychange', showEnd);

choose.accept = acceptedBy(content.allowedContentTypes);
choose.addEventListener('change', () => {
  add([...(choose.files ?? [])]);
  // So that the same file can be chosen once more.
  choose.value = '';
});

/** Anywhere on the page: the browser would open a file that misses its place. */
document.addEventListener('dragover', (event) => {
  event.preventDefault();
  drop.classList.add('over');
});
document.addEventListener('dragleave', (event) => {
  if (!event.relatedTarget) drop.classList.remove('over');
});
document.addEventListener('drop', (event) => {
  event.preventDefault();
  drop.classList.remove('over');
  if (drop.hidden) return;
  const items = [...(event.dataTransfer?.items ?? [])].filter(({ kind }) => kind === 'file');
  const folders = items.filter((item) => item.webkitGetAsEntry()?.isDirectory);
  const chosen = items.flatMap((item) => (folders.includes(item) ? [] : (item.getAsFile() ?? [])));
  add(
    chosen,
    folders.length
      ? ['Folders cannot be sent. Open the folder and choose its files, or pack it into a ZIP file.']
      : [],
  );
});

addEventListener('beforeunload', (event) => {
  if (!files.isBusy) return;
  event.preventDefault();
  // Browsers of before 2024 look at this.
  event.returnValue = true;
});
