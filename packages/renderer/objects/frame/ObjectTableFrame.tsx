import type { ReactNode } from 'react';
import { HintArea } from '../../ui/index.ts';

/** Holds the object table, whose columns follow the frame's width. */
export function ObjectTableFrame({ children }: { children: ReactNode }) {
  return <HintArea className="@container px-1.5">{children}</HintArea>;
}
