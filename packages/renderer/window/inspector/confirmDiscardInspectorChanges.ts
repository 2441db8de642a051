import { askToConfirm } from '../../ui/index.ts';
import { bucketPolicyDraftStore } from './bucketPolicyDraftStore.ts';
import { dirtyEditorRegistry, type EditorKind, editorLabels } from './dirtyEditorRegistry.ts';

/**
 * Asks before a step that would lose unsaved changes of the Inspector's editors and of the bucket policy. Answers
 * whether to go on: there were none, or the user let them go and they are discarded.
 */
export async function confirmDiscardInspectorChanges({ includePolicy = true } = {}): Promise<boolean> {
  const { text, original } = bucketPolicyDraftStore.getState();
  const isPolicyDirty = includePolicy && text !== original;
  const kinds = (Object.keys(editorLabels) as EditorKind[]).filter((kind) => dirtyEditorRegistry.has(kind));
  if (!isPolicyDirty && kinds.length === 0) return true;

  const names = [...(isPolicyDirty ? ['bucket policy'] : []), ...kinds.map((kind) => editorLabels[kind])];
  const what =
    kinds.length === 0 ? 'unsaved bucket policy changes' : `unsaved Inspector changes (${names.join(', ')})`;
  const agreed = await askToConfirm({
    title: 'Discard changes?',
    message: `You have ${what}. Discard them and continue? Cancel to keep editing.`,
    confirmLabel: 'Discard changes',
  });
  if (!agreed) return false;

  // Another policy may have been loaded while the question was open.
  if (isPolicyDirty) bucketPolicyDraftStore.setState((draft) => ({ text: draft.original }));
  for (const { discard } of [...dirtyEditorRegistry.values()]) discard();
  dirtyEditorRegistry.clear();
  return true;
}
