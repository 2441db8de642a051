import type { CompatibleProfile } from '@corvane/bridge/connections/compatibleEndpoints.ts';
import { useQuery } from '@tanstack/react-query';
import { useCallback } from 'react';
import { useStore } from 'zustand';
import { credentialsStore } from '../stores/credentialsStore.ts';
import { type CapabilityGateResult, type CapabilityName, resolveCapabilityGate } from './capabilityGate.ts';
import { readProviderHint } from './providerHints.ts';

interface ProviderCapabilities {
  /** The active connection is to a compatible server, not to AWS. */
  isCompatible: boolean;
  /** What is known of its provider; null on AWS and until it is known. */
  profile: CompatibleProfile | null;
  /** The provider is being found out, which takes a moment unless it fails. */
  isPending: boolean;
  /** Whether the active connection has the feature. */
  gate: (capability: CapabilityName) => CapabilityGateResult;
}

/** What the provider of the active connection can do. */
export function useProviderCapabilities(): ProviderCapabilities {
  // Any change of the connection may have come with another hint.
  const { endpointUrl, region } = useStore(credentialsStore);
  const endpoint = isHttpEndpoint(endpointUrl) ? endpointUrl : undefined;
  const hint = readProviderHint(endpoint);
  const {
    data: profile = null,
    isPending,
    failureCount,
  } = useQuery({
    queryKey: ['compatibleProfile', endpoint, region, hint],
    queryFn: () => fetchProviderProfile(endpoint!, region, hint),
    enabled: endpoint !== undefined,
    staleTime: Number.POSITIVE_INFINITY,
  });
  const gate = useCallback((name: CapabilityName) => resolveCapabilityGate(profile, name), [profile]);
  const isCompatible = endpoint !== undefined;
  return { isCompatible, profile, isPending: isCompatible && isPending && failureCount === 0, gate };
}

/** Whether the active connection has the feature. */
export function useCapabilityGate(capability: CapabilityName): CapabilityGateResult {
  return useProviderCapabilities().gate(capability);
}

/** Why the active connection does not have the feature, or undefined where it can be offered. */
export function useCapabilityObstacle(capability: CapabilityName): string | undefined {
  const { state, reason } = useCapabilityGate(capability);
  return state === 'blocked' ? reason : undefined;
}

function isHttpEndpoint(value: string | undefined): value is string {
  return value !== undefined && /^https?:\/\//i.test(value);
}

/** Null when the endpoint cannot be analysed. */
async function fetchProviderProfile(
  endpointUrl: string,
  region: string,
  hint: string | undefined,
): Promise<CompatibleProfile | null> {
  const reply = await api.compatibleEndpointAnalyze({
    endpointUrl,
    region: region || 'auto',
    ...(hint && { provider: hint }),
  });
  return reply.success ? reply.profile : null;
}
