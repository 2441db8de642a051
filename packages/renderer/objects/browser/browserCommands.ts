/*
 * Maps command ids to what the object browser does for them. A caller can ask `isBrowserCommand`
 * whether an id belongs here and then let `runBrowserCommand` carry it out with the browser, the
 * search opener and the toast function. Nothing is stored here; each command acts on the context
 * it is given.
 */
import type { ToastRequest } from '../../ui/index.ts';
import type { Browser } from './useBrowser.ts';

/** What the commands work with. */
interface CommandContext {
  browser: Browser;
  openSearch: () => void;
  push: (toast: ToastRequest) => void;
}

/**
 * The keys are the command ids themselves, so adding an entry is enough for `isBrowserCommand` to
 * know it too.
 */
const commands: Record<string, (context: CommandContext) => void> = {
  'upload-files': ({ browser }) => browser.uploads.uploadFiles(),
  'upload-folders': ({ browser }) => browser.uploads.uploadFolders(),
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
    // Loading everything belongs to the continuous list, so a paged list is switched over before
    // the request is made.
    browser.setListMode('continuous');
    browser.loadAll.request();
  },
  'selection-all': ({ browser }) => browser.selection.selectAll(),
  'selection-clear': ({ browser }) => browser.selection.clear(),
};

/** Whether a command is something that the browser does itself, and not a tool. */
export function isBrowserCommand(id: string): boolean {
  // Looks at own entries only: an inherited name such as "toString" is not taken for a command.
  return Object.hasOwn(commands, id);
}

/** Does what one of the browser's own commands says. */
export function runBrowserCommand(id: string, context: CommandContext): void {
  commands[id]?.(context);
}

function focusFilter(): void {
  // Finds the field by its label, so the two texts must stay the same. Without such a field on the
  // page nothing happens.
  document.querySelector<HTMLElement>('input[aria-label="Filter objects"]')?.focus();
}
