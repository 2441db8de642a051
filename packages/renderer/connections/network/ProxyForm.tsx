/*
 * Lets the user choose between the proxy of the environment, a manual one and none, and hands the
 * choice to the parent for saving. The fields are local drafts, taken from the loaded settings
 * when the form is mounted. Newly saved values therefore reach them through a remount, which the
 * parent brings about with a key made from the proxy settings.
 */
import type { NetworkSettingsView, ProxyRequest } from '@corvane/bridge/connections/networkSettings.ts';
import { Fragment, useState } from 'react';
import { Button, RadioGroup, RadioGroupOption, TextField } from '../../ui/index.ts';
import { SettingsSection } from './SettingsSection.tsx';

interface ProxyFormProps {
  /** None until they are loaded: what is not known is not replaced. */
  settings: NetworkSettingsView | undefined;
  /** Which settings are being saved; no others can be meanwhile. */
  saving: 'tls' | 'proxy' | undefined;
  onSave: (proxy: ProxyRequest) => void;
}

/** Says through which proxy the program reaches AWS and compatible servers. */
export function ProxyForm({ settings, saving, onSave }: ProxyFormProps) {
  const kept = settings?.proxy;
  // Initial values are read at mount and not again. Before the settings are loaded they are
  // “environment” and two empty texts; once loading brings a proxy, the changed key mounts the
  // form with the real values.
  const [mode, setMode] = useState(kept?.mode ?? 'environment');
  const [url, setUrl] = useState(kept?.url ?? '');
  const [noProxy, setNoProxy] = useState(kept?.noProxy ?? '');
  // Governs three things: whether the two text fields are shown, whether they are sent, and
  // whether an empty URL blocks saving.
  const isManual = mode === 'manual';
  // Each entry holds the value that is sent, the title and the explanation. It is built on every
  // render because the first explanation depends on the loaded environment.
  const modes: [ProxyRequest['mode'], title: string, detail: string][] = [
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
          // Keeps the browser from submitting the form itself, which would load the page anew.
          event.preventDefault();
          onSave(isManual ? { mode, url: url.trim(), noProxy: noProxy.trim() } : { mode });
        }}
      >
        <RadioGroup
          aria-label="Proxy mode"
          value={mode}
          onValueChange={(chosen) => setMode(chosen as ProxyRequest['mode'])}
        >
          {modes.map(([name, title, detail]) => (
            <Fragment key={name}>
              <RadioGroupOption value={name} title={title} description={detail} />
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
                    aria-label="Hosts that bypass the proxy"
                    placeholder=".internal.example.com, minio.example.com"
                    value={noProxy}
                    onChange={setNoProxy}
                  />
                </div>
              )}
            </Fragment>
          ))}
        </RadioGroup>
        <div className="flex items-center justify-end gap-3">
          <p className="text-muted text-xs">Changes rebuild active clients immediately.</p>
          <Button
            type="submit"
            variant="outline"
            disabled={!settings || !!saving || (isManual && url.trim() === '')}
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

/**
 * Takes undefined as an empty environment, which is what it gets before the settings are loaded.
 */
function describeEnvironment({
  httpsProxy,
  noProxy,
}: Partial<NetworkSettingsView['environment']> = {}): string {
  // Goes by the proxy address alone: a bypass list without one is not mentioned.
  if (!httpsProxy) return 'No HTTPS_PROXY is set — connections are direct.';
  return `Detected ${httpsProxy}${noProxy ? ` (NO_PROXY: ${noProxy})` : ''}`;
}
