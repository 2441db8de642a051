/*
 * Gives components one way to write to the clipboard and report the result as a toast. A failure
 * is logged and answered with false, not thrown, so callers need no catch.
 */
import { useToast } from './Toast.tsx';
import type { ToastRequest } from './toasts.ts';

export interface CopyNotices {
  copied: Pick<ToastRequest, 'title' | 'message'>;
  failed: { title?: string; message: string };
}

/** Copies a text, and says so. Answers whether it could. */
export function useCopyText() {
  const { push } = useToast();
  return async (text: string, { copied, failed }: CopyNotices): Promise<boolean> => {
    try {
      await api.writeClipboardText(text);
      push({ variant: 'success', ...copied });
      return true;
    } catch (error) {
      console.error('Could not copy:', error);
      // Spread last, so a title in `failed` replaces the general one.
      push({ variant: 'error', title: 'Copy Failed', ...failed });
      return false;
    }
  };
}
