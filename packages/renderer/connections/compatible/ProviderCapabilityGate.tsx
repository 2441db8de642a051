import type { ReactNode } from 'react';
import { NoticeButton } from '../../ui/index.ts';
import { requestProfileAuthentication } from '../signInRequests.ts';
import type { CapabilityName } from './capabilityGate.ts';
import { ProviderCapabilityHint } from './ProviderCapabilityHint.tsx';
import { ProviderUnsupportedNotice } from './ProviderUnsupportedNotice.tsx';
import { useProviderCapabilities } from './useProviderCapabilities.ts';

interface Props {
  capability: CapabilityName;
  /** What the notice calls it, as in "Bucket policy". */
  feature: string;
  children: ReactNode;
}

/** Shows a section only where the connection's provider has what it is for, and above it what the user should know. */
export function ProviderCapabilityGate({ capability, feature, children }: Props) {
  const provider = useProviderCapabilities();
  // What the section asks for could be what the provider lacks.
  if (provider.isPending) return null;
  const gate = provider.gate(capability);
  if (gate.state === 'blocked')
    return (
      <ProviderUnsupportedNotice gate={gate} feature={feature}>
        <NoticeButton onClick={() => requestProfileAuthentication('accessKey')}>Sign in to AWS</NoticeButton>
      </ProviderUnsupportedNotice>
    );
  return (
    <>
      <ProviderCapabilityHint gate={gate} className="mb-3" />
      {children}
    </>
  );
}
