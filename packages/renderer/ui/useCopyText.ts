import { useToast } from './Toast.tsx';

/** Copies a text, and says so. `what` names it in the notice of a failure, as in "ARN". */
export function useCopyText() {
  const { push } = useToast();
  return async (text: string, what: string, copied: { title: string; message: string }): Promise<void> => {
    try {
      await api.writeClipboardText(text);
      push({ variant: 'success', ...copied });
    } catch (error) {
      console.error(`Could not copy the ${what}:`, error);
      push({ variant: 'error', title: 'Copy Failed', message: `Could not copy ${what} to clipboard.` });
    }
  };
}
