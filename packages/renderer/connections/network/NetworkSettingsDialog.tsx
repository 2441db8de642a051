/*
 * Reads the network settings through the bridge and lets the user change the TLS trust of one
 * endpoint at a time, or the proxy. The endpoint text and its trust live here and are replaced
 * together by `fill`; the proxy form keeps its own fields. Each change goes through `change`,
 * which turns a failure into the notice at the top, and a successful one is followed by a new
 * read. While a save runs, `saving` blocks further saves, removals and closing.
 */
import type { NetworkSettingsView, ProxyRequest } from '@corvane/bridge/connections/networkSettings.ts';
import { ShieldCheck } from 'lucide-react';
import { useEffect, useEffectEvent, useState } from 'react';
import { answerOf } from '../../answers/answerOf.ts';
import { messageOf } from '../../answers/messageOf.ts';
import {
  Button,
  Dialog,
  DialogBody,
  DialogDescription,
  DialogTitle,
  FramedDialogContent,
  FramedDialogFooter,
  FramedDialogHeader,
  InlineNotice,
  Spinner,
  useToast,
} from '../../ui/index.ts';
import { AwsCertificates } from './AwsCertificates.tsx';
import { EndpointCertificates } from './EndpointCertificates.tsx';
import { type EndpointTrust, endpointKey, endpointTlsRequest, trustOf, usualTrust } from './endpointTrust.ts';
import { ProxyForm } from './ProxyForm.tsx';

interface NetworkSettingsDialogProps {
  open: boolean;
  /** The compatible server whose settings to show at first. */
  endpoint: string;
  onClose: () => void;
}

/** Certificates of compatible servers, and the proxy for all connections. */
export function NetworkSettingsDialog({ open, endpoint: first, onClose }: NetworkSettingsDialogProps) {
  const { push } = useToast();
  // Undefined until a read succeeds; the forms keep their save buttons disabled until then.
  const [settings, setSettings] = useState<NetworkSettingsView>();
  const [error, setError] = useState('');
  const [saving, setSaving] = useState<'tls' | 'proxy'>();
  // `first` is just the starting value. Another endpoint passed later has no effect on a mounted
  // dialog, so the host gives each request a new key.
  const [endpoint, setEndpoint] = useState(first);
  const [trust, setTrust] = useState<EndpointTrust>(usualTrust);

  // Returns the settings as well as storing them, because the state set here is not visible to the
  // function that is still running.
  const load = async () => {
    setError('');
    try {
      const { settings } = await answerOf(api.networkSettingsGet());
      setSettings(settings);
      return settings;
    } catch (error) {
      setError(messageOf(error, 'Unable to load settings'));
      // This is the state, not the constant inside `try`: after a failed read the callers go on
      // with the settings known before, or with undefined if there were none.
      return settings;
    }
  };
  // Trust follows the text: each new endpoint text brings the settings kept for its origin, or the
  // usual ones. Edits to the trust that were not saved are dropped with the old text. After a
  // reload the caller must pass the new view, since the default is the one of its own render.
  const fill = (text: string, view = settings) => {
    setEndpoint(text);
    setTrust(trustOf(text, view));
  };
  // An effect event, so the effect below can use `first` and `load` without listing them and still
  // runs for the mount alone.
  const begin = useEffectEvent(async () => fill(first, await load()));
  // `void` drops the promise, as an effect may return nothing but a cleanup function.
  useEffect(() => void begin(), []);

  /** Answers the reply of a change that was made; otherwise the user is told why not. */
  const change = async <Reply,>(request: Promise<Reply>, otherwise: string) => {
    setError('');
    try {
      // The `await` matters: without it a rejection would pass by the `catch`, and `finally` would
      // end the saving state before the request is done.
      return await answerOf(request);
    } catch (error) {
      setError(messageOf(error, otherwise));
      return undefined;
    } finally {
      setSaving(undefined);
    }
  };

  const saveTls = async () => {
    const typed = endpoint.trim();
    // The button is disabled for an empty text; one made of spaces gets as far as this.
    if (!typed) return setError('Enter the S3-compatible endpoint URL these settings apply to.');
    if (trust.allowSelfSigned && !trust.acknowledged)
      return setError('Confirm the insecure-certificate warning first.');
    // Set after both checks, as nothing would reset it if one of them returned early.
    setSaving('tls');
    const reply = await change(
      api.networkSettingsSetEndpointTls(endpointTlsRequest(typed, trust)),
      'Unable to save TLS settings',
    );
    // The error is already shown. The form is left as typed, so the user can correct it and try
    // again.
    if (!reply) return;
    push({
      variant: 'success',
      title: 'TLS settings saved',
      message: `Applies to ${reply.key} on the next request.`,
    });
    // Puts the key from the reply in place of what was typed, with the settings just read rather
    // than those from before the save.
    fill(reply.key, await load());
  };

  const removeTls = async (removed: string) => {
    const request = api.networkSettingsRemoveEndpointTls({ endpoint: removed });
    if (!(await change(request, 'Unable to remove TLS settings'))) return;
    const view = await load();
    if (removed === endpointKey(endpoint)) fill(endpoint, view);
  };

  const saveProxy = async (proxy: ProxyRequest) => {
    setSaving('proxy');
    if (!(await change(api.networkSettingsSetProxy(proxy), 'Unable to save proxy settings'))) return;
    push({
      variant: 'success',
      title: 'Proxy settings saved',
      message: 'New AWS and S3-compatible requests use them immediately.',
    });
    // If the saved proxy differs from the former one, the form's key changes and it starts again
    // from the saved values.
    await load();
  };

  return (
    <Dialog open={open} onOpenChange={(next) => !next && !saving && onClose()}>
      <FramedDialogContent className="max-w-dialog" hideClose={!!saving}>
        <FramedDialogHeader>
          <DialogTitle>
            <ShieldCheck aria-hidden className="text-muted" />
            TLS & proxy settings
          </DialogTitle>
          <DialogDescription>
            Trust a private CA for self-hosted MinIO, Ceph or Garage, and route AWS and S3-compatible traffic
            through a corporate proxy. Only file paths and proxy addresses are stored — never certificates'
            private keys or passwords.
          </DialogDescription>
        </FramedDialogHeader>
        {/* In sight wherever the user has scrolled to. */}
        {error && (
          <div className="shrink-0 border-line border-b px-5 py-3">
            <InlineNotice variant="danger" title="Not saved">
              {error}
            </InlineNotice>
          </div>
        )}
        <DialogBody className="flex flex-col gap-5">
          {!settings && !error && (
            <p role="status" className="flex animate-appear-late items-center gap-2 text-muted">
              <Spinner />
              Loading…
            </p>
          )}
          <EndpointCertificates
            known={settings?.endpoints}
            endpoint={endpoint}
            trust={trust}
            saving={saving}
            onEndpointChange={(text) => fill(text)}
            onTrustChange={setTrust}
            onSave={saveTls}
            onRemove={removeTls}
          />
          <AwsCertificates awsCaBundle={settings?.environment.awsCaBundle} />
          {/* Starts anew with what was saved, but not when only certificates were. */}
          <ProxyForm
            key={JSON.stringify(settings?.proxy)}
            settings={settings}
            saving={saving}
            onSave={saveProxy}
          />
        </DialogBody>
        <FramedDialogFooter>
          <Button variant="outline" disabled={!!saving} onClick={onClose}>
            Close
          </Button>
        </FramedDialogFooter>
      </FramedDialogContent>
    </Dialog>
  );
}
