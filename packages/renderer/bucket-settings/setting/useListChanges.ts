import { useRef, useState } from 'react';
import type { ToastRequest } from '../../ui/index.ts';
import { useSettingChange } from './useSettingChange.ts';

/** Both end once the list was read again, and answer what the user is told. */
interface Options<Added extends unknown[], Removed extends unknown[]> {
  /** Adds what the user has filled in; answers nothing when he thinks better of it. */
  add: (...added: Added) => Promise<ToastRequest | undefined>;
  remove: (...removed: Removed) => Promise<ToastRequest>;
}

/** Adds to what a bucket has several of, and deletes from it: one at a time, each until the list was read again. */
export function useListChanges<Added extends unknown[], Removed extends unknown[]>({
  add,
  remove,
}: Options<Added, Removed>) {
  const [isFormOpen, setIsFormOpen] = useState(false);
  const list = useRef<HTMLDivElement>(null);
  const adding = useSettingChange(async (...added: Added) => {
    const outcome = await add(...added);
    if (outcome) setIsFormOpen(false);
    return outcome;
  });
  const removing = useSettingChange(async (...removed: Removed) => {
    const outcome = await remove(...removed);
    // The button that had the focus is gone. Who has gone on to something else stays there.
    if (document.activeElement?.contains(list.current)) list.current?.focus();
    return outcome;
  });
  const openForm = (isOpen: boolean) => {
    adding.clearProblem();
    setIsFormOpen(isOpen);
  };
  return {
    list,
    isFormOpen,
    openForm,
    /** What the form needs. */
    form: {
      saving: adding,
      isHeld: removing.isPending,
      onSubmit: adding.run,
      onCancel: () => openForm(false),
    },
    remove: removing.run,
    isRemoving: removing.isPending,
    isChanging: adding.isPending || removing.isPending,
  };
}
