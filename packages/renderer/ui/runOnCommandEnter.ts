import type { KeyboardEvent } from 'react';

/** Runs what is written in an editor by Ctrl or Cmd and Enter. For `onKeyDownCapture`: the editor would take the keys itself. */
export function runOnCommandEnter(onRun: () => void) {
  return (event: KeyboardEvent): void => {
    if (event.key !== 'Enter' || !(event.ctrlKey || event.metaKey)) return;
    event.preventDefault();
    event.stopPropagation();
    onRun();
  };
}
