/*
 * Runs each available feature of the catalogue, and each tool, in the whole app and expects the
 * page to look different afterwards. The features are collected by name when the module loads,
 * then run in groups. Before each one the window is put where the feature can have an effect, and
 * left to settle, so that the change seen comes from the feature. The context is shared: the
 * rendered component fills it, and the collected functions read it only when they run.
 */
import { beforeEach, expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { credentialsStore } from '../../connections/index.ts';
import { answerApi, inWindow, review } from '../../testing/index.ts';
import { tools } from '../../tools.ts';
import { useToast } from '../../ui/index.ts';
import {
  browsePreferencesStore,
  type CatalogTarget,
  featureCatalog,
  inspectorStore,
  interfaceModeStore,
  isCatalogEntryAvailable,
  localeStore,
  sendWindowEvent,
} from '../../window/index.ts';
import { App } from '../root/App.tsx';
import { moveTo, navigateWorkspace, navigationStore, openBucketTool } from '../root/navigation.ts';
import { openCloudFront } from '../root/openCloudFront.ts';
import { requestThemeChange } from '../theme/requestThemeChange.ts';
import { executePaletteEntry } from './executePaletteEntry.ts';
import type { PaletteContext } from './paletteContext.ts';

/**
 * Still undefined while the features are collected, so it may be used only inside their functions,
 * after a render.
 */
let context: PaletteContext;

/**
 * Exists to call `useToast` inside the providers and hand its `push` to the features.
 */
function Window() {
  const { push } = useToast();
  context = {
    push,
    currentWorkspace: 'browse',
    selectedBucket: 'photos',
    onSelectBucket: () => {},
    onNavigateWorkspace: navigateWorkspace,
    onOpenBucketSurface: openBucketTool,
    onOpenDocs: (page, heading) => navigateWorkspace('docs', undefined, { page, heading }),
    onOpenLegal: (document) => navigateWorkspace('legal', undefined, { document }),
    onCloudFrontAction: openCloudFront,
    // The sidebar is toggled by its own button, found at the moment of the call.
    onToggleSidebar: () => find('[aria-label="Toggle Sidebar"]')?.click(),
    onOpenFolderSync: () => sendWindowEvent('mirelo:open-folder-sync'),
  };
  return <App />;
}

const find = (selector: string) => document.querySelector<HTMLElement>(selector);
/** There is much to look at. */
const often = { interval: 20 };
/**
 * Moving the focus does not show in the markup, so the focused element is added. A feature that
 * only moves the focus then counts as doing something.
 */
const look = () => document.documentElement.outerHTML + document.activeElement?.outerHTML;

/** Features that only open at another place of the same are one. */
const nameOf = (target: CatalogTarget) => {
  // Not each kind of target has all of these fields; a missing one leaves an empty place. Tabs and
  // sections are left out, so two targets that differ only in those get the same name.
  const { kind, mode, tool, action, value }: Record<string, unknown> = { ...target };
  return [kind, mode, tool, action, value].join(' ');
};

/**
 * Where several entries share a name, the last one is the one that runs.
 */
const features = new Map<string, () => Promise<unknown>>(
  featureCatalog
    .filter(({ id }) => isCatalogEntryAvailable(id))
    .map((entry) => [nameOf(entry.target), () => executePaletteEntry(entry, context)]),
);
for (const tool of tools) {
  // Must match the name that a catalogue target for the same tool would get, or the tool would be
  // run twice.
  const name = nameOf(
    tool.on === 'bucket' ? { kind: 'sidebar', action: tool.id } : { kind: 'bucket', tool: tool.id },
  );
  // Some stand in a menu alone.
  if (!features.has(name)) features.set(name, async () => openBucketTool(tool.id));
}

beforeEach(async () => {
  review.mockResolvedValue(true);
  answerApi({
    getAwsSessionStatus: async () => ({ success: true, session: null }),
    listObjectsForBucket: async () => ({
      success: true,
      isTruncated: false,
      objects: [{ key: '2026/a.csv', isFolder: false, size: 1 }],
    }),
  });
  // Set before the render, so that the app starts with a connection and a bucket.
  credentialsStore.setState({ accessKeyId: 'AKIA1', region: 'eu-west-1', buckets: ['photos'] });
  interfaceModeStore.getState().showEverything();
  await render(inWindow(<Window />));
});

/** Back to where the feature has something to work on, and to do. */
function goBack(name: string) {
  // Opening Browse from Browse would change nothing, so that feature starts from Home.
  navigationStore.setState({ workspace: name.startsWith('workspace browse') ? 'home' : 'browse' });
  moveTo('photos', '2026/');
  inspectorStore.setState({ open: false, selectedObjectKey: '2026/a.csv' });
  // Other than what it chooses.
  const chooses = (value: string) => name.includes(value);
  // Each of these settings starts as the opposite of what the feature chooses: for "gallery" the
  // view begins as a list, and for "set-theme dark" the theme begins light.
  browsePreferencesStore.getState().setViewMode('photos', chooses('gallery') ? 'list' : 'gallery');
  localeStore.getState().setLocale(chooses('set-locale ja') ? 'en' : 'ja');
  requestThemeChange(chooses('set-theme dark') ? 'light' : 'dark');
}

/** By kind, and some at a time: each is opened and closed again, which takes a busy machine seconds. */
const groups = Map.groupBy(features, ([name], index) => `${name.split(' ')[0]} ${Math.floor(index / 20)}`);

// A group is named by the kind and the feature's place divided by 20, so a shell feature at place
// 45 is in "shell 2".
test.each([...groups])('all in the palette and the menus does something: %s', async (_, ones) => {
  for (const [name, run] of ones) {
    goBack(name);
    // Taken only once the window is at rest, or a late change from the feature before would pass
    // for an effect of this one.
    const before = await tidyUp();
    await run();
    // The effect may come after the promise is settled, so the look is compared until it differs.
    await expect.poll(() => look() !== before, { ...often, message: `${name} does something` }).toBe(true);
  }
});

/** Closes everything, and answers how the window looks once nothing moves any more. */
async function tidyUp(): Promise<string> {
  for (const close of document.querySelectorAll<HTMLElement>('[data-slot=toast-viewport] > * > button'))
    close.click();
  // Starts empty, so the first round cannot match and at least two looks are compared.
  let now = '';
  await expect
    .poll(() => {
      // Sent from the focused element and bubbling, so that handlers further up get it. Each round
      // presses once at most, so dialogs on top of one another can close one by one.
      const press = new KeyboardEvent('keydown', { key: 'Escape', bubbles: true });
      if (find('[role=dialog]')) document.activeElement?.dispatchEvent(press);
      const before = now;
      now = look();
      // At rest means that no dialog is left and that two looks in a row are the same.
      return !find('[role=dialog]') && now === before;
    }, often)
    .toBe(true);
  return now;
}
