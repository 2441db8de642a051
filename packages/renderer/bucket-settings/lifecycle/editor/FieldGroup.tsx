import type { ReactNode } from 'react';

/** Fields of a rule that belong together, beside what they are about. */
export function FieldGroup({ title, children }: { title: string; children: ReactNode }) {
  return (
    <fieldset className="grid grid-cols-[10.5rem_minmax(0,1fr)] items-baseline gap-x-6 border-line border-t pt-4">
      {/* Only a floating one takes its place in the grid. */}
      <legend className="float-left font-medium">{title}</legend>
      <div className="grid min-w-0 content-start gap-3">{children}</div>
    </fieldset>
  );
}

/** Fields within a sentence, such as "after [30] days". Those of sentences that begin alike stand below each other. */
export function Sentence({ children }: { children: ReactNode }) {
  return <div className="flex flex-wrap items-center gap-2 [&>label:first-child]:min-w-18">{children}</div>;
}
