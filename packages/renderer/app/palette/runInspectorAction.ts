/*
 * Carries out the Inspector entries of the catalog. A bucket must be selected, or the user is sent
 * to Browse with a toast. Copying ends early and stays in the current workspace; the other actions
 * go to Browse first and then change the pane through `inspectorStore`.
 */
import { objectArn, objectUri } from '../../text/s3Addresses.ts';
import { type CatalogTarget, inspectorStore, type PermissionsTab } from '../../window/index.ts';
import type { PaletteContext } from './paletteContext.ts';

/** Shows the Inspector or copies what it names. Answers false when that could not be, or left nothing to say. */
export async function runInspectorAction(
  { action, tab }: Extract<CatalogTarget, { kind: 'inspector' }>,
  context: PaletteContext,
): Promise<boolean> {
  const { push, selectedBucket, currentWorkspace, onNavigateWorkspace } = context;
  if (selectedBucket === undefined) {
    push({ title: 'Select a bucket', message: 'Pick a bucket in Browse before opening the Inspector.' });
    await onNavigateWorkspace('browse');
    return false;
  }
  const { open, selectedObjectKey } = inspectorStore.getState();
  if (action === 'copy-uri' || action === 'copy-arn') {
    const isUri = action === 'copy-uri';
    if (selectedObjectKey === undefined)
      push({
        variant: 'error',
        title: 'No object selected',
        message: 'Open the Inspector and click an object first.',
      });
    else {
      const address = { bucketName: selectedBucket, key: selectedObjectKey };
      await copy(isUri ? 'S3 URI' : 'ARN', isUri ? objectUri(address) : objectArn(address), push);
    }
    // Also after a successful copy: its toast has already told the result.
    return false;
  }

  await onNavigateWorkspace('browse');
  const { setOpen, setPermissionsTab, cyclePermissionsTab } = inspectorStore.getState();
  // An open pane counts as open only in Browse. From Home with `open` true this gives !(true &&
  // false), so the pane is shown; from Browse it closes.
  if (action === 'toggle') return setOpen(!(open && currentWorkspace === 'browse'));
  await setOpen(true);
  if (action === 'cycle-permissions') return cyclePermissionsTab();
  // Without a tab, opening the pane was all there was to do, and the answer is true.
  return tab === undefined || setPermissionsTab(tab as PermissionsTab);
}

/**
 * Catches a refused clipboard itself, so the caller needs no handling of its own.
 */
async function copy(label: string, text: string, push: PaletteContext['push']): Promise<void> {
  try {
    await api.writeClipboardText(text);
  } catch {
    push({ variant: 'error', title: 'Copy failed', message: "Couldn't copy to clipboard." });
    return;
  }
  // Shortens only the toast; the clipboard has the whole text. 80 characters are shown whole, 81
  // are cut to 80 and an ellipsis.
  const message = text.length > 80 ? `${text.slice(0, 80)}…` : text;
  push({ variant: 'success', title: `${label} copied`, message });
}
