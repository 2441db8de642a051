import type { ReactNode } from 'react';

interface Props {
  /** Takes the free width, and is cut when it is too long. */
  leading: ReactNode;
  actions: ReactNode;
}

/** The line over the object list: where the user is, and what can be done here. */
export function BrowserToolbar({ leading, actions }: Props) {
  return (
    <section
      aria-label="Bucket browser toolbar"
      className="@container flex shrink-0 flex-wrap items-center justify-end gap-2 border-line border-b px-3 py-2"
    >
      <div className="flex min-w-36 flex-1 items-center gap-1 overflow-hidden">{leading}</div>
      <div className="flex shrink-0 items-center gap-1.5">{actions}</div>
    </section>
  );
}
