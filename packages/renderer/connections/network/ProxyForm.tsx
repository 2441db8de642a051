import type { NetworkSettingsView, ProxyRequest } from '@corvane/bridge/connections/networkSettings.ts';
import { Fragment, useId, useState } from 'react';
import { Button, Label } from '../../ui/index.ts';
import { SettingsSection } from './SettingsSection.tsx';
import { TextField } from './TextField.tsx';

interface ProxyFormProps {
  /** None until they are loaded. */
  settings: NetworkSettingsView | undefined;
  /** This save runs; neither can begin then. */
  saving: 'tls' | 'proxy' | undefined;
  onSave: (proxy: ProxyRequest) => void;
}

/** Says through which proxy the program reaches AWS and S3-compatible servers. */
export function ProxyForm({ settings, saving, onSave }: ProxyFormProps) {
  const kept = settings?.proxy;
  const [mode, setMode] = useState(kept?.mode ?? 'environment');
  const [url, setUrl] = useState(kept?.url ?? '');
  const [noProxy, setNoProxy] = useState(kept?.noProxy ?? '');
  const isManual = mode === 'manual';
  const modes: [ProxyRequest['mode'], label: string, detail: string][] = [
    [
      'environment',
      'Use HTTPS_PROXY / NO_PROXY from the environment',
      describeEnvironment(settings?.environment),
    ],
    [
      'manual',
      'Manual proxy',
      'For proxies that need a username and password, set HTTPS_PROXY in the environment instead; credentials are never stored.',
    ],
    ['off', 'No proxy', 'Always connect directly, even if HTTPS_PROXY is set.'],
  ];

  return (
    <SettingsSection title="Proxy">
      <form
        className="flex flex-col gap-3"
        onSubmit={(event) => {
          event.preventDefault();
          onSave(isManual ? { mode, url: url.trim(), noProxy: noProxy.trim() } : { mode });
        }}
      >
        <div role="radiogroup" aria-label="Proxy mode" className="flex flex-col gap-2">
          {modes.map(([name, label, detail]) => (
            <Fragment key={name}>
              <ProxyMode
                label={label}
                detail={detail}
                checked={mode === name}
                onChoose={() => setMode(name)}
              />
              {name === 'manual' && isManual && (
                <div className="grid gap-3 pb-1 pl-6.5 sm:grid-cols-2">
                  <TextField
                    label="Proxy URL"
                    placeholder="http://proxy.example.com:8080"
                    value={url}
                    onChange={setUrl}
                  />
                  <TextField
                    label="Bypass (NO_PROXY)"
                    name="Hosts that bypass the proxy"
                    placeholder=".internal.example.com, minio.example.com"
                    value={noProxy}
                    onChange={setNoProxy}
                  />
                </div>
              )}
            </Fragment>
          ))}
        </div>
        <div className="flex items-center justify-end gap-3">
          <p className="text-muted text-xs">Changes rebuild active clients immediately.</p>
          <Button
            type="submit"
            variant="outline"
            disabled={!!saving || (isManual && url.trim() === '')}
            loading={saving === 'proxy'}
            loadingText="Saving…"
          >
            Save proxy
          </Button>
        </div>
      </form>
    </SettingsSection>
  );
}

interface ProxyModeProps {
  label: string;
  detail: string;
  checked: boolean;
  onChoose: () => void;
}

function ProxyMode({ label, detail, checked, onChoose }: ProxyModeProps) {
  const id = useId();
  return (
    <Label className="items-start gap-2.5">
      <input
        type="radio"
        name="proxy-mode"
        aria-label={label}
        aria-describedby={id}
        className="mt-0.5 size-4 shrink-0"
        checked={checked}
        onChange={onChoose}
      />
      <span className="min-w-0">
        {label}
        <span id={id} className="wrap-anywhere block font-normal text-muted text-xs">
          {detail}
        </span>
      </span>
    </Label>
  );
}

function describeEnvironment({
  httpsProxy,
  noProxy,
}: Partial<NetworkSettingsView['environment']> = {}): string {
  if (!httpsProxy) return 'No HTTPS_PROXY is set — connections are direct.';
  return `Detected ${httpsProxy}${noProxy ? ` (NO_PROXY: ${noProxy})` : ''}`;
}
