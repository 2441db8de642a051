import type { ComponentProps, ReactNode } from 'react';
import { ReadValue } from '../../../bucket-settings/index.ts';
import { type CapabilityName, useCapabilityObstacle } from '../../../connections/index.ts';
import { PropertyRow } from '../../../ui/index.ts';

/** A fact that is read by itself: on its way, there, or "Unavailable" with the reason. */
export function ContextValue<Data>(props: Omit<ComponentProps<typeof ReadValue<Data>>, 'unread'>) {
  return <ReadValue unread="Unavailable" {...props} />;
}

interface RowProps extends Omit<ComponentProps<typeof PropertyRow>, 'value'> {
  capability: CapabilityName;
  /** What reads it. Where the connection's provider does not have it, nothing asks for it. */
  children: ReactNode;
}

/** A fact that not every provider has. */
export function CapabilityRow({ capability, children, ...row }: RowProps) {
  const obstacle = useCapabilityObstacle(capability);
  const unsupported = (
    <span title={obstacle} className="text-muted">
      Not supported
    </span>
  );
  return <PropertyRow {...row} value={obstacle ? unsupported : children} />;
}
