import { useRef, useState } from 'react';
import type { SavedAccount } from '../stores/savedAccount.ts';
import type { CompatibleProviderPreset } from './providerPresets.ts';

/** What the user says of a server. */
export interface ServerForm {
  endpoint: string;
  region: string;
  /** What to call the connection. */
  label: string;
  pathStyle: boolean;
  accessKeyId: string;
  secret: string;
}

/** A provider that the user has chosen, with its fields. */
export interface ChosenProvider {
  preset: CompatibleProviderPreset;
  value: string;
  region: string;
}

const empty: ServerForm = {
  endpoint: '',
  region: 'auto',
  label: '',
  pathStyle: true,
  accessKeyId: '',
  secret: '',
};

/** The fields of a server, which a chosen provider fills in. They begin with what a saved account tells. */
export function useServerForm(account: SavedAccount | undefined) {
  const [form, setForm] = useState(account ? formOf(account) : empty);
  const [provider, setProvider] = useState<ChosenProvider>();
  /** Why the provider's fields make no endpoint. */
  const [providerError, setProviderError] = useState('');
  /** The provider's fields as they are now: an answer about any others comes too late. */
  const latest = useRef<ChosenProvider>(undefined);
  /** The label that a provider has filled in, and the next one replaces. */
  const givenLabel = useRef('');

  const change = (changes: Partial<ServerForm>) => setForm((current) => ({ ...current, ...changes }));

  const show = (chosen: ChosenProvider | undefined) => {
    latest.current = chosen;
    setProvider(chosen);
  };

  const build = async (chosen: ChosenProvider) => {
    show(chosen);
    const { preset, value, region } = chosen;
    const isEmpty = preset.valueField && !value;
    const reply = isEmpty
      ? undefined
      : await api.compatibleEndpointBuildPreset({
          provider: preset.id,
          value,
          ...(preset.regionField && { region }),
        });
    if (latest.current !== chosen) return;
    if (!reply?.success) {
      setProviderError(reply ? reply.error || 'Invalid provider setting' : '');
      // One that other values have made is not the one that the user means.
      change({ endpoint: '' });
      return;
    }
    setProviderError('');
    const replaceable = ['', givenLabel.current];
    givenLabel.current = reply.label;
    setForm((current) => ({
      ...current,
      endpoint: reply.endpoint,
      region: reply.region,
      pathStyle: reply.forcePathStyle,
      label: replaceable.includes(current.label) ? reply.label : current.label,
    }));
  };

  return {
    form,
    change,
    provider,
    providerError,
    /** Without a provider the fields stay as they are. */
    choose(preset: CompatibleProviderPreset | undefined) {
      setProviderError('');
      if (!preset) return show(undefined);
      // What the provider before has filled in is not this one's.
      const { endpoint, region, pathStyle } = empty;
      change({ endpoint, region, pathStyle, ...(form.label === givenLabel.current && { label: '' }) });
      void build({ preset, value: preset.valueField?.seed ?? '', region: preset.regionField?.seed ?? '' });
    },
    changeProvider(changes: { value?: string; region?: string }) {
      if (latest.current) void build({ ...latest.current, ...changes });
    },
  };
}

function formOf({
  endpointUrl = '',
  region,
  label,
  forcePathStyle,
  accessKeyId = '',
}: SavedAccount): ServerForm {
  return {
    endpoint: endpointUrl,
    region,
    label,
    pathStyle: forcePathStyle !== false,
    accessKeyId,
    secret: '',
  };
}
