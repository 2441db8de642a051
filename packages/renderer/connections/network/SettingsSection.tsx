import { type ReactNode, useId } from 'react';

/** A part of the network settings, with its heading. */
export function SettingsSection({ title, children }: { title: string; children: ReactNode }) {
  const heading = useId();
  return (
    <section
      aria-labelledby={heading}
      className="flex flex-col gap-3 border-line not-first:border-t not-first:pt-5"
    >
      <h3 id={heading} className="font-semibold">
        {title}
      </h3>
      {children}
    </section>
  );
}
