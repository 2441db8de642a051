import { InlineNotice } from '../../ui/index.ts';
import type { CapabilityGateResult } from './capabilityGate.ts';

interface Props {
  gate: CapabilityGateResult;
  className?: string;
}

/** Says of a feature that the connection's provider has it only in part, or that nobody knows whether it has it. */
export function ProviderCapabilityHint({ gate: { state, reason }, className }: Props) {
  if (state !== 'partial' && state !== 'untested') return null;
  return (
    <InlineNotice
      variant={state === 'partial' ? 'warning' : 'info'}
      className={className}
      data-testid="provider-capability-hint"
    >
      {reason}
    </InlineNotice>
  );
}
