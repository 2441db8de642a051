import { useState } from 'react';

/** Counts how often a dialog has opened: as its `key`, this makes each opening begin anew, while a closed one fades as it is. */
export function useOpening(open: boolean): number {
  const [last, setLast] = useState({ open, count: 0 });
  if (last.open === open) return last.count;
  const count = last.count + (open ? 1 : 0);
  setLast({ open, count });
  return count;
}
