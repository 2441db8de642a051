/*
 * Carries a log-out from the questions about unsaved work to the toast that tells its outcome. A
 * refusal of any question ends it without a word. Local data and cached queries are cleared only
 * once the reply says signedOut; success is judged apart from that, so a session can be over and
 * still end in "Logout cleanup incomplete".
 */
import { useQueryClient } from '@tanstack/react-query';
import { useRef, useState } from 'react';
import { messageOf } from '../../answers/messageOf.ts';
import { clearAllUserData } from '../../connections/index.ts';
import { confirmDiscardTexts } from '../../objects/index.ts';
import { useToast } from '../../ui/index.ts';
import { confirmDiscardHandler, confirmDiscardInspectorChanges } from '../../window/index.ts';

/** Whether a log-out runs, and how to begin one. It tells its outcome itself; a second one meanwhile does nothing. */
export function useLogOut(): [isRunning: boolean, logOut: () => Promise<void>] {
  const queries = useQueryClient();
  const toasts = useToast();
  const [isRunning, setIsRunning] = useState(false);
  /** Known at once, where the state is only with the next drawing. */
  const guard = useRef(false);

  const logOut = async () => {
    if (guard.current) return;
    // Set before the first await, so a second click while a question is still open returns at
    // once. isRunning turns true only after the questions.
    guard.current = true;
    try {
      if (!(await confirmDiscardInspectorChanges()) || !(await confirmDiscardTexts())) return;
      if (!(await confirmDiscardHandler())) return;
      setIsRunning(true);
      const { success, signedOut, error } = await api.logoutSession();
      if (!signedOut) {
        const message = error || 'Could not stop the active session. Please retry.';
        toasts.push({ variant: 'error', title: 'Logout Failed', message });
        return;
      }
      // Running fetches are cancelled before the user data goes, and the cache is emptied after
      // it.
      await queries.cancelQueries();
      const { errors } = await clearAllUserData({ preserveSavedConfiguration: true });
      queries.clear();
      if (success && errors.length === 0) {
        const message =
          'You are signed out. Your saved AWS profiles are still available when you sign in again.';
        toasts.push({ variant: 'success', title: 'Logged Out', message });
      } else {
        const message = [error, ...errors].filter(Boolean).join('; ');
        toasts.push({ variant: 'error', title: 'Logout cleanup incomplete', message });
      }
    } catch (error) {
      console.error('[ProfileMenu] Logout error', error);
      const message = messageOf(error, 'Unexpected error.');
      toasts.push({ variant: 'error', title: 'Logout Error', message });
    } finally {
      // Runs after the early returns too, so a refused question does not block the next log-out.
      guard.current = false;
      setIsRunning(false);
    }
  };
  return [isRunning, logOut];
}
