import { useState } from 'react';
import { useSettingChange } from '../../bucket-settings/index.ts';
import type { ToastRequest } from '../../ui/index.ts';
import { useReadOnlyProfileGuard } from '../../workbench/index.ts';
import type { useAccessEditor } from './useAccessEditor.ts';

/** How the user is told what came of a change. */
export interface ChangeTexts {
  saved: ToastRequest;
  deleted: ToastRequest;
  saveFailed: string;
  deleteFailed: string;
}

interface Changes {
  editor: ReturnType<typeof useAccessEditor<never, string>>;
  /** Replaces what the user has seen. */
  put: (seen: string) => Promise<unknown>;
  remove: (seen: string) => Promise<unknown>;
  /** What the sign-in needs for them. */
  permissions: { put: string; remove: string };
  texts: ChangeTexts;
  /** Called once the setting was saved or deleted. */
  onChanged?: (() => void) | undefined;
}

export type TextSetting = ReturnType<typeof useTextSetting>;

/** Saves and deletes a setting that is edited as text. */
export function useTextSetting({ editor, put, remove, permissions, texts, onChanged }: Changes) {
  const [isAsking, setIsAsking] = useState(false);
  const change = async (send: (seen: string) => Promise<unknown>, outcome: ToastRequest) => {
    clearProblem();
    if (!(await editor.replace(send))) return;
    setIsAsking(false);
    onChanged?.();
    return outcome;
  };
  const saving = useSettingChange(() => change(put, texts.saved), {
    title: texts.saveFailed,
    permission: permissions.put,
  });
  const deleting = useSettingChange(() => change(remove, texts.deleted), {
    title: texts.deleteFailed,
    permission: permissions.remove,
  });
  const clearProblem = () => {
    saving.clearProblem();
    deleting.clearProblem();
  };
  return {
    text: editor.value,
    change: editor.change,
    isDirty: editor.isDirty,
    discard() {
      clearProblem();
      editor.discard();
    },
    /** The profile allows no changes. */
    isReadOnly: useReadOnlyProfileGuard(),
    save: saving.run,
    isSaving: saving.isPending,
    remove: deleting.run,
    isDeleting: deleting.isPending,
    /** The user is asked whether it is to be deleted. */
    isAsking,
    setIsAsking,
    /** Why the last change was not made. */
    problem: saving.problem || deleting.problem,
    clearProblem,
  };
}
