import type { ReactNode } from 'react';
import { AddSavedProfileMenu } from './AddSavedProfileMenu.tsx';

/** Stands in the place of what needs a saved profile, and lets the user save one. */
export function NoSavedProfile({ children }: { children: ReactNode }) {
  return (
    <div className="flex items-center gap-4">
      <p className="text-muted">{children}</p>
      <AddSavedProfileMenu />
    </div>
  );
}
