import { useToast } from '../../ui/index.ts';

/** Saves a text where the user wants it, and tells how that ended. */
export function useTextFileSave() {
  const { push } = useToast();
  return async (name: string, text: string) => {
    const saved = await api.saveTextFile({ name, text });
    if (saved.success) push({ variant: 'success', title: 'Saved', message: saved.filePath });
    else if (!saved.canceled)
      push({ variant: 'error', title: `${name} could not be saved`, message: saved.error });
  };
}
