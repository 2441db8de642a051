import type { ProviderCapabilityStatus } from '@corvane/bridge/connections/compatibleEndpoints.ts';

export function supported(note?: string): ProviderCapabilityStatus {
  return { status: 'supported', ...(note && { note }) };
}

/** The note says what is missing. */
export function partial(note: string): ProviderCapabilityStatus {
  return { status: 'partial', note };
}

/** Only for what the provider documents as missing. */
export function unsupported(note?: string): ProviderCapabilityStatus {
  return { status: 'unsupported', ...(note && { note }) };
}
