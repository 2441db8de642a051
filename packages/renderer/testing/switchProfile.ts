import { onTestFinished } from 'vitest';
import { credentialsStore } from '../connections/index.ts';

/** Has the window use another profile until the test ends. */
export function switchProfile(): void {
  const before = credentialsStore.getState();
  onTestFinished(() => void credentialsStore.setState(before, true));
  credentialsStore.setState({ accessKeyId: 'AKIAOTHER' });
}
