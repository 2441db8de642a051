import { type Dispatch, type SetStateAction, useState } from 'react';
import { CollapsibleSection } from '../../ui/index.ts';
import { EndpointTrustFields } from '../network/EndpointTrustFields.tsx';
import type { EndpointTrust } from '../network/endpointTrust.ts';

interface CertificateSectionProps {
  trust: EndpointTrust;
  onChange: Dispatch<SetStateAction<EndpointTrust>>;
}

/** Which certificates of the server are trusted. What is set there is always in sight. */
export function CertificateSection({ trust, onChange }: CertificateSectionProps) {
  const [isOpen, setIsOpen] = useState(false);
  const isUsed = trust.caPath !== '' || trust.allowSelfSigned;
  return (
    <CollapsibleSection
      title="Private CA or self-signed certificate"
      open={isOpen || isUsed}
      onOpenChange={setIsOpen}
    >
      <div className="flex flex-col gap-3 pl-4">
        <EndpointTrustFields
          value={trust}
          onChange={(update) => {
            // The section does not close under the hands of who empties it.
            setIsOpen(true);
            onChange(update);
          }}
          caLabel="Custom CA bundle (PEM) for this endpoint"
          caPlaceholder="/path/to/root-ca.pem"
          selfSignedHint="Only for this endpoint's host; never applied to AWS."
        />
      </div>
    </CollapsibleSection>
  );
}
