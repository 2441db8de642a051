import type { ReactNode } from 'react';
import type { CapabilityName } from './capabilityGate.ts';
import { ProviderCapabilityHint } from './ProviderCapabilityHint.tsx';
import { ProviderUnsupportedNotice } from './ProviderUnsupportedNotice.tsx';
import { useCapabilityGate } from './useProviderCapabilities.ts';

interface Props {
  capability: CapabilityName;
  /** What the notice calls it, as in "Bucket policy". */
  feature: string;
  children: ReactNode;
}

/** Shows a section only where the connection's provider has what it is for, and above it what the user should know. */
export function ProviderCapabilityGate({ capability, feature, children }: Props) {
  const gate = useCapabilityGate(capability);
  if (gate.state === 'blocked') return <ProviderUnsupportedNotice gate={gate} feature={feature} />;
  return (
    <>
      <ProviderCapabilityHint gate={gate} className="mb-3" />
      {children}
    </>
  );
}
