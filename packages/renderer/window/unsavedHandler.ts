import { createStore } from 'zustand';
import { askToConfirm } from '../ui/index.ts';

/** Whether the user has changed the handler of a function, and no draft has it. */
export const unsavedHandlerStore = createStore<{ isUnsaved: boolean }>()(() => ({ isUnsaved: false }));

/** Asks before such a handler is lost. Answers whether to go on. */
export async function confirmDiscardHandler(): Promise<boolean> {
  return (
    !unsavedHandlerStore.getState().isUnsaved ||
    (await askToConfirm({
      title: 'Discard your handler?',
      message:
        'What you have changed in the handler is in no draft. Discard it and continue? Cancel to keep editing.',
      confirmLabel: 'Discard changes',
    }))
  );
}
