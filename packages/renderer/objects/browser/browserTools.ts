import { awaitedBucketTools, type ListMode, tellNotHereYet, type ViewMode } from '../../app/index.ts';
import type { ToastRequest } from '../../ui/index.ts';
import type { ObjectActions } from '../actions/useObjectActions.tsx';
import type { ObjectListItem } from '../listing/listItem.ts';
import { formatCount } from '../rows/formatObjectSize.ts';
import { canBeRenamed } from '../rows/storageClasses.ts';

/** What the tools work on. */
export interface ToolContext {
  push: (toast: ToastRequest) => void;
  actions: ObjectActions;
  /** The object that the Inspector shows. */
  inspectedKey: string | undefined;
  inspectedItem: ObjectListItem | undefined;
  openInspector: () => void;
  selectedItems: readonly ObjectListItem[];
  selectAll: () => void;
  clearSelection: () => void;
  openSearch: () => void;
  refresh: () => void;
  navigateUp: () => void;
  listMode: ListMode;
  setListMode: (mode: ListMode) => void;
  setViewMode: (mode: ViewMode) => void;
  loadedCount: number;
  /** Nothing is left to load. */
  isComplete: boolean;
  askToLoadAll: () => void;
}

type Tool = (context: ToolContext) => void;

const tools: Record<string, Tool> = {
  'create-folder': ({ actions }) => actions.createFolder(),
  'search-in-bucket': ({ openSearch }) => openSearch(),
  'filter-objects': () => requestAnimationFrame(focusFilter),
  'refresh-objects': ({ refresh }) => refresh(),
  'navigate-up': ({ navigateUp }) => navigateUp(),
  'list-mode-continuous': ({ setListMode, push }) => {
    setListMode('continuous');
    push({
      title: 'Continuous scrolling',
      message: 'The next page loads as you scroll. Sorting and Select all cover loaded objects.',
    });
  },
  'list-mode-paged': ({ setListMode, push }) => {
    setListMode('paged');
    push({
      title: 'Paged list',
      message: 'Objects are listed 100 at a time with Previous and Next.',
    });
  },
  'view-mode-list': ({ setViewMode }) => setViewMode('list'),
  'view-mode-gallery': ({ setViewMode, push }) => {
    setViewMode('gallery');
    push({
      title: 'Gallery view',
      message:
        'Image thumbnails load as cards scroll into view — each is a GET of the whole object. The footer badge counts the requests and megabytes and estimates their price, including data transfer.',
    });
  },
  'load-all-objects': ({ listMode, setListMode, isComplete, loadedCount, askToLoadAll, push }) => {
    if (listMode === 'continuous' && isComplete) return push(everythingIsLoaded(loadedCount));
    setListMode('continuous');
    askToLoadAll();
  },
  'object-preview': withObject((key, { actions }) => actions.openPreview(key)),
  'object-rename': withObject((key, { actions, inspectedItem, push }) => {
    if (canBeRenamed(inspectedItem?.storageClass)) actions.rename(key);
    else
      push({
        title: "Can't rename archived objects",
        message: 'Restore the object from its archive tier first.',
      });
  }),
  'object-delete': withObject((key, { actions }) => {
    const displayName = key.split('/').findLast(Boolean) ?? key;
    actions.requestDelete({ key, displayName, isFolder: key.endsWith('/') });
  }),
  'selection-all': ({ selectAll }) => selectAll(),
  'selection-clear': ({ clearSelection }) => clearSelection(),
  'selection-delete': ({ selectedItems, actions, push }) => {
    if (selectedItems.length > 0) actions.requestDeleteOfSelection();
    else
      push({
        title: 'Nothing selected',
        message: 'Check one or more files or folders in the object list, then run this command again.',
      });
  },
};

/** Does what was asked of the browser from elsewhere in the window. Unknown tools do nothing. */
export function runBrowserTool(tool: string, context: ToolContext): void {
  const awaited = Object.hasOwn(awaitedBucketTools, tool) && awaitedBucketTools[tool];
  if (awaited) tellNotHereYet(awaited);
  else if (Object.hasOwn(tools, tool)) tools[tool]!(context);
}

/** Said to who wants to load the rest of a folder that has none. */
export function everythingIsLoaded(loadedCount: number): ToastRequest {
  return {
    title: 'Everything is loaded',
    message: `All ${formatCount(loadedCount)} objects in this folder are already loaded.`,
  };
}

/** A tool for the object that the Inspector shows. */
function withObject(run: (key: string, context: ToolContext) => void): Tool {
  return (context) => {
    const { inspectedKey, openInspector, push } = context;
    if (inspectedKey !== undefined) return run(inspectedKey, context);
    push({
      title: 'Select an object',
      message: 'Open the Inspector and click an object, then run this command again.',
    });
    openInspector();
  };
}

function focusFilter(): void {
  document.querySelector<HTMLElement>('input[aria-label="Filter objects"]')?.focus();
}
