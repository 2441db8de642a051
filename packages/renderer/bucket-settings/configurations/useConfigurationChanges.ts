import { visibleName } from '@corvane/bridge/visibleText.ts';
import type { RefetchOptions } from '@tanstack/react-query';
import { useRef, useState } from 'react';
import { askToConfirm } from '../../ui/index.ts';
import { useSettingChange } from '../setting/useSettingChange.ts';

interface Options {
  reading: {
    refetch: (options: RefetchOptions) => Promise<{ data?: readonly { id: string }[] | undefined }>;
  };
  /** What one of them is called, as in "Inventory configuration". */
  name: string;
  /** Saves what the user has filled in under this id. */
  put: (id: string) => Promise<unknown>;
  remove: (id: string) => Promise<unknown>;
  onAdded: () => void;
  onRemoved?: () => void;
  /** Says that one was deleted. */
  describeRemoval: (id: string) => string;
}

/**
 * Adds and deletes what a bucket has several of, each under an id: one at a time, each until the list was read again.
 * An addition under an id that is taken asks first.
 */
export function useConfigurationChanges({
  reading,
  name,
  put,
  remove,
  onAdded,
  onRemoved,
  describeRemoval,
}: Options) {
  const [isFormOpen, setIsFormOpen] = useState(false);
  const list = useRef<HTMLDivElement>(null);
  // The change itself has it read again.
  const untilShown = () => reading.refetch({ cancelRefetch: false });

  const adding = useSettingChange(async (id: string) => {
    // Others may have taken the id since it was read.
    const { data } = await reading.refetch({ throwOnError: true });
    if (data?.some((configuration) => configuration.id === id) && !(await askToReplace(id))) return undefined;
    await put(id);
    await untilShown();
    setIsFormOpen(false);
    onAdded();
    return { title: 'Added', message: `${name} added` };
  });
  const deleting = useSettingChange(async (id: string) => {
    await remove(id);
    await untilShown();
    onRemoved?.();
    // The button that had the focus is gone. Who has gone on to something else stays there.
    if (document.activeElement?.contains(list.current)) list.current?.focus();
    return { title: 'Deleted', message: describeRemoval(id) };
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
      isHeld: deleting.isPending,
      onSubmit: adding.run,
      onCancel: () => openForm(false),
    },
    remove: deleting.run,
    isRemoving: deleting.isPending,
    isChanging: adding.isPending || deleting.isPending,
  };
}

function askToReplace(id: string): Promise<boolean> {
  return askToConfirm({
    title: 'Replace the configuration?',
    message: `This bucket already has a configuration “${visibleName(id)}”. The new one replaces all of it, also which objects it is for.`,
    confirmLabel: 'Replace',
  });
}
