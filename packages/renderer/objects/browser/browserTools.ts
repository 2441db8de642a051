/*
 * Carries out tools that were requested elsewhere in the window, by looking up their id and
 * calling the entry with the current browser. Tools listed in `awaitedBucketTools` are answered
 * with a notice before the table here is consulted. Those for a single object go through
 * `withObject`, which takes the key from the Inspector's store, or asks the user to pick an object
 * when there is none.
 */
import type { ToastRequest } from '../../ui/index.ts';
import { awaitedBucketTools, inspectorStore, tellNotHereYet } from '../../window/index.ts';
import { canBeRenamed } from '../rows/storageClasses.ts';
import type { Browser } from './useBrowser.ts';

/** What the tools work with. */
interface ToolContext {
  browser: Browser;
  openSearch: () => void;
  push: (toast: ToastRequest) => void;
}

type Tool = (context: ToolContext) => void;

/**
 * `withObject` is called while this table is being built, which works because function
 * declarations are hoisted above it.
 */
const tools: Record<string, Tool> = {
  'upload-files': ({ browser }) => browser.uploads.uploadFiles(),
  'upload-folders': ({ browser }) => browser.uploads.uploadFolders(),
  'create-folder': ({ browser }) => browser.actions.createFolder(),
  'search-in-bucket': ({ openSearch }) => openSearch(),
  'filter-objects': () => requestAnimationFrame(focusFilter),
  'refresh-objects': ({ browser }) => void browser.listing.refresh(),
  'navigate-up': ({ browser }) => browser.navigateUp(),
  'list-mode-continuous': ({ browser, push }) => {
    browser.setListMode('continuous');
    push({
      title: 'Continuous scrolling',
      message: 'The next page loads as you scroll. Sorting and Select all cover loaded objects.',
    });
  },
  'list-mode-paged': ({ browser, push }) => {
    browser.setListMode('paged');
    push({
      title: 'Paged list',
      message: 'Objects are listed 100 at a time with Previous and Next.',
    });
  },
  'view-mode-list': ({ browser }) => browser.setViewMode('list'),
  'view-mode-gallery': ({ browser, push }) => {
    browser.setViewMode('gallery');
    push({
      title: 'Gallery view',
      message:
        'Image thumbnails load as cards scroll into view — each is a GET of the whole object. The footer badge counts the requests and megabytes and estimates their price, including data transfer.',
    });
  },
  'load-all-objects': ({ browser }) => {
    // The mode is changed first, so that the request to load all is made of a continuous list.
    browser.setListMode('continuous');
    browser.loadAll.request();
  },
  'object-preview': withObject((key, { browser }) => browser.actions.openPreview(key)),
  'object-download': withObject((key, { browser }) => browser.actions.download(key)),
  'object-rename': withObject((key, { browser, push }) => {
    // Looks among the shown items only. For a key that is not there, such as one hidden by the
    // filter, `canBeRenamed` is asked about undefined.
    const item = browser.shown.find((shown) => shown.key === key);
    if (canBeRenamed(item?.storageClass)) browser.actions.rename(key);
    else
      push({
        title: "Can't rename archived objects",
        message: 'Restore the object from its archive tier first.',
      });
  }),
  'object-delete': withObject((key, { browser }) => {
    // The last part of the key that is not empty: "photos/2026/" splits into "photos", "2026" and
    // "", which gives "2026". A key made of slashes alone has no such part and is shown whole.
    const displayName = key.split('/').findLast(Boolean) ?? key;
    browser.actions.requestDelete({ key, displayName, isFolder: key.endsWith('/') });
  }),
  'selection-all': ({ browser }) => browser.selection.selectAll(),
  'selection-clear': ({ browser }) => browser.selection.clear(),
  'selection-delete': ({ browser, push }) => {
    // Checked here because the tool can be requested with nothing selected; the user then gets a
    // hint in place of a request to delete nothing.
    if (browser.selection.selectedItems.length > 0) browser.actions.requestDeleteOfSelection();
    else
      push({
        title: 'Nothing selected',
        message: 'Check one or more files or folders in the object list, then run this command again.',
      });
  },
};

/** Does what was asked of the browser from elsewhere in the window. Unknown tools do nothing. */
export function runBrowserTool(tool: string, context: ToolContext): void {
  // False for an id that is not an own entry, so inherited names never count as awaited. An
  // awaited tool wins even if the table above has an entry for it.
  const awaited = Object.hasOwn(awaitedBucketTools, tool) && awaitedBucketTools[tool];
  if (awaited) tellNotHereYet(awaited);
  else if (Object.hasOwn(tools, tool)) tools[tool]!(context);
}

/** A tool for the object that the Inspector shows. */
function withObject(run: (key: string, context: ToolContext) => void): Tool {
  // The wrapper reads the store on each run, not when the table is built, so it acts on the object
  // selected at that moment.
  return (context) => {
    const { selectedObjectKey, setOpen } = inspectorStore.getState();
    // Whether the Inspector is open is not asked: a key still in the store is enough for the tool
    // to run.
    if (selectedObjectKey !== undefined) return run(selectedObjectKey, context);
    context.push({
      title: 'Select an object',
      message: 'Open the Inspector and click an object, then run this command again.',
    });
    // Opens the Inspector so the user can choose an object. The tool is not remembered and has to
    // be run again.
    void setOpen(true);
  };
}

function focusFilter(): void {
  document.querySelector<HTMLElement>('input[aria-label="Filter objects"]')?.focus();
}
