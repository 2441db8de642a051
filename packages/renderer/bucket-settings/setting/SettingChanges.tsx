import type { ReactNode } from 'react';
import { ReadOnlyReason, useReadOnlyProfileGuard } from '../../workbench/index.ts';

/** Holds what changes a setting, one below the other. On a read-only profile nothing in it can be used, and it says why. */
export function SettingChanges({ children }: { children: ReactNode }) {
  const isReadOnly = useReadOnlyProfileGuard();
  return (
    <div className="grid grid-cols-1 gap-4">
      {isReadOnly && <ReadOnlyReason what="changing bucket settings" />}
      <fieldset disabled={isReadOnly} className="contents">
        {children}
      </fieldset>
    </div>
  );
}
