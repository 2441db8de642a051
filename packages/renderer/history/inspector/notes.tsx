import type { ReactNode } from 'react';
import { Skeleton } from '../../ui/index.ts';

/** A sentence in place of the versions. */
export function Note({ children }: { children: ReactNode }) {
  return <p className="text-muted text-xs">{children}</p>;
}

/** Stands for versions that are on their way. */
export function LoadingVersions() {
  return (
    <div role="status" aria-busy>
      <span className="sr-only">Loading versions…</span>
      <Skeleton />
    </div>
  );
}
