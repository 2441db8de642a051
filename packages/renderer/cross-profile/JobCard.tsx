import type { ReactNode } from 'react';

/** A job in its list. The keyboard goes on from here when a button has done its work and is gone. */
export function JobCard({ label, children }: { label: string; children: ReactNode }) {
  return (
    <li
      aria-label={label}
      tabIndex={-1}
      className="grid grid-cols-1 gap-2.5 rounded-md border border-line px-4 py-3 outline-none"
    >
      {children}
    </li>
  );
}
