import type { RunScope, StepControl, Synced } from './step.ts';

/** Makes the profile's prefix visible in the bucket. It fails no run. */
export function createPrefixMarker(_scope: RunScope): Promise<void> {
  throw new Error('To be built');
}

/** Keeps an empty folder as an empty object. */
export function createFolderMarker(
  _scope: RunScope,
  _relPath: string,
  _control: StepControl,
): Promise<Synced> {
  throw new Error('To be built');
}
