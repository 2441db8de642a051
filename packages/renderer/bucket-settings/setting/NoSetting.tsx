import type { LucideIcon } from 'lucide-react';
import type { ReactNode } from 'react';

/** Stands where a bucket has none of what is listed there. */
export function NoSetting({ icon: Icon, children }: { icon: LucideIcon; children: ReactNode }) {
  return (
    <p className="flex flex-col items-center gap-2 rounded-md border border-line-strong border-dashed p-6 text-center text-muted">
      <Icon aria-hidden className="size-5" />
      {children}
    </p>
  );
}
