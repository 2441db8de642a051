import { visibleName } from '@corvane/bridge/visibleText.ts';
import type { RefetchOptions } from '@tanstack/react-query';
import { askToConfirm } from '../../ui/index.ts';
import { useListChanges } from '../setting/useListChanges.ts';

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

/** `useListChanges` for what has an id each. An addition under an id that is taken asks first. */
export function useConfigurationChanges({
  reading,
  name,
  put,
  remove,
  onAdded,
  onRemoved,
  describeRemoval,
}: Options) {
  // The change itself has it read again.
  const untilShown = () => reading.refetch({ cancelRefetch: false });
  return useListChanges({
    async add(id: string) {
      // Others may have taken the id since it was read.
      const { data } = await reading.refetch({ throwOnError: true });
      if (data?.some((configuration) => configuration.id === id) && !(await askToReplace(id)))
        return undefined;
      await put(id);
      await untilShown();
      onAdded();
      return { title: 'Added', message: `${name} added` };
    },
    async remove(id: string) {
      await remove(id);
      await untilShown();
      onRemoved?.();
      return { title: 'Deleted', message: describeRemoval(id) };
    },
  });
}

function askToReplace(id: string): Promise<boolean> {
  return askToConfirm({
    title: 'Replace the configuration?',
    message: `This bucket already has a configuration “${visibleName(id)}”. The new one replaces all of it, also which objects it is for.`,
    confirmLabel: 'Replace',
  });
}
