import { askToConfirm } from '../../ui/index.ts';
import { type AccessSetting, accessEditsStore, accessSettings } from './accessEditsStore.ts';

interface Scope {
  /** False where the bucket's policy stays in sight. */
  includePolicy?: boolean;
  /** What the user calls the place of the edits. */
  place?: 'Inspector' | 'access';
}

/**
 * Asks before a step that would lose unsaved changes of who may reach a bucket. Answers whether to go on: there were
 * none, or the user let them go and they are discarded.
 */
export async function confirmDiscardInspectorChanges(scope?: Scope): Promise<boolean> {
  const discard = await askToDiscardInspectorChanges(scope);
  discard?.();
  return discard !== undefined;
}

/** Asks the same before a step that can still fail. Answers what then discards the changes; nothing when the user keeps them. */
export async function askToDiscardInspectorChanges({
  includePolicy = true,
  place = 'Inspector',
}: Scope = {}): Promise<(() => void) | undefined> {
  const { edits, saving } = accessEditsStore.getState();
  const lost = edits.filter((edit) => (includePolicy || edit.setting !== 'policy') && !saving.includes(edit));
  const edited = new Set(lost.map(({ setting }) => setting));
  if (edited.size === 0) return () => {};

  const names = (Object.keys(accessSettings) as AccessSetting[])
    .filter((setting) => edited.has(setting))
    .map((setting) => accessSettings[setting]);
  const isPolicyOnly = edited.size === 1 && edited.has('policy');
  const what = isPolicyOnly ? 'bucket policy changes' : `${place} changes (${names.join(', ')})`;
  const agreed = await askToConfirm({
    title: 'Discard changes?',
    message: `You have unsaved ${what}. Discard them and continue? Cancel to keep editing.`,
    confirmLabel: 'Discard changes',
  });
  if (!agreed) return undefined;
  return () =>
    accessEditsStore.setState((now) => ({ edits: now.edits.filter((edit) => !lost.includes(edit)) }));
}
