/*
 * Runs a catalogue entry from start to end: it records the entry, checks that there is a bucket to
 * work on, acts on the target and passes the entry on for what is told afterwards. The target's
 * kind decides which callback, window event or helper does the work. An answer of false ends the
 * run early.
 */
import {
  type CatalogEntry,
  type CatalogTarget,
  openWorkspaceTarget,
  recordRecentCommand,
  sendWindowEvent,
} from '../../window/index.ts';
import type { PaletteContext } from './paletteContext.ts';
import { runInspectorAction } from './runInspectorAction.ts';
import { runPaletteCommand } from './runPaletteCommand.ts';
import { tellAfterwards } from './tellAfterwards.ts';

/** Runs a feature of the catalogue. */
export async function executePaletteEntry(entry: CatalogEntry, context: PaletteContext): Promise<void> {
  const { push, selectedBucket, onNavigateWorkspace } = context;
  const { id, scope, target } = entry;
  recordRecentCommand(id);
  // Inspector targets pass even without a bucket and are left to their own helper.
  if (scope !== 'global' && target.kind !== 'inspector' && selectedBucket === undefined) {
    push({ variant: 'error', title: 'No bucket', message: 'Pick a bucket in the sidebar first.' });
    await onNavigateWorkspace('browse');
    return;
  }
  // Only false itself stops here. Many actions answer undefined, which counts as done, and
  // awaiting takes plain values and promises alike.
  if ((await act(target, context)) === false) return;
  tellAfterwards(entry, push);
}

/** Answers a promise of false when the user kept unsaved edits instead. */
function act(target: CatalogTarget, context: PaletteContext): unknown {
  switch (target.kind) {
    case 'workspace':
      return openWorkspaceTarget(target, context.onNavigateWorkspace);
    case 'bucket':
      return context.onOpenBucketSurface(target.tool, target.tab);
    case 'sidebar': {
      const { action, tab } = target;
      // Only a global entry can get here without a bucket, since the others were stopped before.
      const bucket = context.selectedBucket ?? '';
      // `tab` is left out altogether when there is none, rather than sent as undefined.
      return sendWindowEvent('mirelo:sidebar-action', { action, bucket, ...(tab && { tab }) });
    }
    case 'topbar':
      return sendWindowEvent('mirelo:topbar-action', { action: target.action });
    case 'inspector':
      return runInspectorAction(target, context);
    case 'cloudfront':
      return context.onCloudFrontAction(target.action);
    case 'docs':
      return context.onOpenDocs(target.pageId, target.section);
    case 'legal':
      return context.onOpenLegal(target.docId);
    case 'shell':
      return runPaletteCommand(target.action, target.value, context);
  }
}
