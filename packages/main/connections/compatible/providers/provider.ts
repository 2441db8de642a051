import type {
  CompatibleProfile,
  EndpointConfig,
  ProviderCapability,
  ProviderCapabilityStatus,
} from '@corvane/bridge/connections/compatibleEndpoints.ts';

/** A field that the user fills in to connect to a provider. */
interface ProviderInputField {
  label: string;
  placeholder: string;
  /** What stands in the field at first. */
  seed: string;
}

/** What is known of a provider, taken from the pages of its own documentation that `sources` names. */
export interface CompatibleProviderDefinition {
  readonly id: string;
  readonly label: string;
  readonly kind: CompatibleProfile['kind'];
  /** What the user types to connect; `origin` is the address of a compatible server. */
  readonly input: 'account-id' | 'region' | 'none' | 'origin' | 'namespace' | 'project-ref';
  readonly field?: Readonly<ProviderInputField>;
  /** For the signing Region, where the first field does not tell it. */
  readonly regionField?: Readonly<ProviderInputField>;
  readonly documentationUrl: string;
  readonly sources: readonly string[];
  readonly guidance: readonly string[];
  readonly limitations: readonly string[];
  /** A feature that the documentation does not mention is left out. */
  readonly capabilities: Readonly<Partial<Record<ProviderCapability, ProviderCapabilityStatus>>>;
}

/** What the user typed into the fields of a preset. */
interface PresetInput {
  /** Trimmed and in lower case. */
  value: string;
  /** Trimmed only. */
  typed: string;
  region: string | undefined;
}

/** How a provider is reached. */
interface PresetConnection extends EndpointConfig {
  region: string;
}

/** A provider that the user can choose by name. */
export interface CompatibleProvider extends CompatibleProviderDefinition {
  /** Whether an endpoint looks like this provider's. */
  recognises?(endpoint: URL): boolean;
  /** Builds the connection from what the user typed, or throws what is wrong with that. */
  preset(input: PresetInput): PresetConnection;
}
