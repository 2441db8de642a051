import { createStore } from 'zustand';

/** What the window is busy with, while it takes no input. */
export const busyStore = createStore<{ message: string | undefined }>()(() => ({ message: undefined }));

export function showBusy(message: string): void {
  busyStore.setState({ message });
}

export function endBusy(): void {
  busyStore.setState({ message: undefined });
}
