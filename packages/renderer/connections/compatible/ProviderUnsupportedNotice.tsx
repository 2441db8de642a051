import type { ReactNode } from 'react';
import { InlineNotice } from '../../ui/index.ts';
import type { CapabilityGateResult } from './capabilityGate.ts';

interface Props {
  gate: CapabilityGateResult;
  /** As in "Object tagging". */
  feature: string;
  /** A way on. */
  children?: ReactNode;
}

/** Stands where something would be that the connection's provider does not have. */
export function ProviderUnsupportedNotice({ gate, feature, children }: Props) {
  const { providerLabel = 'this provider', reason = `Not supported by ${providerLabel}.` } = gate;
  return (
    <InlineNotice
      variant="neutral"
      title={`${feature} is unavailable for this connection`}
      data-testid="provider-unsupported-notice"
    >
      {reason} Corvane hides this feature instead of sending requests the provider would reject.
      {children}
    </InlineNotice>
  );
}
