import type { Moment } from '@corvane/bridge/history/timeTravel.ts';

interface Props {
  /** What is brought back, and to when. */
  moment: Moment;
  /** Back to the folder as it was, also once all is done. */
  onLeave: () => void;
  /** While it runs, the dialog stays open and its moment as it is. */
  onRunningChange: (isRunning: boolean) => void;
}

/** The steps of a restore, with the dialog's footer: what it will change, and what became of it. */
export function RollBack(_: Props) {
  return null;
}
