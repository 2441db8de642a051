import type { EndpointAnalysis } from '@corvane/bridge/connections/compatibleEndpoints.ts';
import { StatusBadge } from '../../ui/index.ts';
import { ProviderProfileCard } from './ProviderProfileCard.tsx';
import { useProviderCapabilities } from './useProviderCapabilities.ts';

interface EndpointPreviewProps {
  endpoint: string;
  /** Undefined until the endpoint was judged. */
  analysis: EndpointAnalysis | undefined;
}

/** What is known of the endpoint in the form; while there is none, of the active connection's. */
export function EndpointPreview({ endpoint, analysis }: EndpointPreviewProps) {
  const { profile } = useProviderCapabilities();
  if (!endpoint)
    return (
      profile && <ProviderProfileCard profile={profile} heading={`Active connection: ${profile.label}`} />
    );
  if (!analysis) return null;
  if (!analysis.success) return <StatusBadge variant="danger">{analysis.error}</StatusBadge>;
  return (
    <>
      {analysis.placeholder && (
        <p className="text-warning">
          Replace placeholder <b>{analysis.placeholder}</b> in the endpoint.
        </p>
      )}
      <ProviderProfileCard
        profile={analysis.profile}
        heading={`${analysis.profile.label} compatibility preview`}
      />
    </>
  );
}
