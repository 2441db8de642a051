import { createStore } from 'zustand';

/** What the window is busy with, while it takes no input. */
export const busyStore = createStore<{ message: string | undefined }>()(() => ({ message: undefined }));

export function showBusy(message: string): void {
  busyStore.setState({ message });
}

export function endBusy(): void {
  busyStore.setState({ message: undefined });
}

/** Settles once the window takes input again. */
export function untilIdle(): Promise<void> {
  return new Promise((resolve) => {
    if (busyStore.getState().message === undefined) return resolve();
    const end = busyStore.subscribe(({ message }) => {
      if (message !== undefined) return;
      end();
      // By then the cover is gone, and has given the focus back.
      setTimeout(resolve);
    });
  });
}
