import { Lock } from 'lucide-react';
import type { ReactNode } from 'react';

interface Props {
  /** What there is to say of it. */
  state: ReactNode;
  /** A small button at its end. */
  action?: ReactNode;
  children?: ReactNode;
}

/** Stands under the header of a dialog, and leaves most of the height to what is below. */
export function EncryptionStrip({ state, action, children }: Props) {
  return (
    <section
      aria-label="Default encryption"
      className="grid max-h-1/2 grid-cols-1 shrink-0 gap-3 overflow-y-auto border-line border-b px-5 py-2.5"
    >
      <div className="flex items-start gap-2">
        <Lock aria-hidden className="my-1.5 size-4 shrink-0 text-muted" />
        <h3 className="shrink-0 py-1 font-medium">Default encryption</h3>
        <div className="wrap-anywhere min-w-0 flex-1 select-text text-pretty py-1 text-muted">{state}</div>
        {action}
      </div>
      {children}
    </section>
  );
}
