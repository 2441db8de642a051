/*
 * Stateless pieces that sign-in dialogs show while they wait and once they are done; the caller
 * decides which one to render and supplies the text.
 */
import { CircleCheck } from 'lucide-react';
import type { ReactNode } from 'react';
import { Spinner } from '../../ui/index.ts';

/** What a sign-in dialog waits for. */
export function Awaited({ children }: { children: ReactNode }) {
  // The status role lets screen readers announce the text without moving the focus.
  return (
    <p role="status" className="flex items-center gap-2 text-muted">
      <Spinner />
      {children}
    </p>
  );
}

/** The end of a sign-in that has succeeded. */
export function Accomplished({ title, children }: { title: string; children: ReactNode }) {
  return (
    <div className="flex flex-col items-center py-4 text-center">
      <CircleCheck aria-hidden className="mb-3 size-12 text-success" />
      <h3 className="font-semibold text-lg">{title}</h3>
      <p className="text-muted">{children}</p>
    </div>
  );
}
