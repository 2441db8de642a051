import type { ComponentProps, ReactNode } from 'react';
import { ReadValue } from '../../../bucket-settings/index.ts';
import { type CapabilityName, useCapabilityObstacle } from '../../../connections/index.ts';
import { PropertyRow } from '../../../ui/index.ts';

/** A fact that is read by itself: on its way, there, or "Unavailable" with the reason. */
export function ContextValue<Data>(props: Omit<ComponentProps<typeof ReadValue<Data>>, 'unread'>) {
  return <ReadValue unread="Unavailable" {...props} />;
}

/** Holds short facts, side by side as far as there is room. */
export function ContextFacts({ children }: { children: ReactNode }) {
  return (
    <div className="grid grid-cols-[repeat(auto-fill,minmax(min(5.5rem,100%),1fr))] gap-x-3">{children}</div>
  );
}

interface FactProps {
  label: string;
  capability: CapabilityName;
  /** What reads it. Where the connection's provider does not have it, nothing asks for it. */
  children: ReactNode;
}

/** A fact that not every provider has. */
export function CapabilityFact({ label, capability, children }: FactProps) {
  const obstacle = useCapabilityObstacle(capability);
  const unsupported = (
    <span title={obstacle} className="text-muted">
      Not supported
    </span>
  );
  return <PropertyRow multiline label={label} value={obstacle ? unsupported : children} />;
}
