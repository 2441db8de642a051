/*
 * Lists the endpoints that have TLS settings of their own, and below them shows one form that
 * edits a single endpoint. Nothing is held in state here: the endpoint text, its trust and the
 * running save come in as props, and every edit goes back out through a callback. A click on a row
 * and typing in the URL field end in the same callback, so the parent can load the matching trust
 * for both. Saving goes through the form's submit, removal through the button of a row.
 */
import type { NetworkSettingsView } from '@corvane/bridge/connections/networkSettings.ts';
import { Trash2 } from 'lucide-react';
import { type Dispatch, type SetStateAction, useId } from 'react';
import { Button, IconButton, StatusBadge, TextField } from '../../ui/index.ts';
import { EndpointTrustFields } from './EndpointTrustFields.tsx';
import type { EndpointTrust } from './endpointTrust.ts';
import { SettingsSection } from './SettingsSection.tsx';

interface EndpointCertificatesProps {
  /** The endpoints for which something is set. None until they are loaded: what is not known is not replaced. */
  known: NetworkSettingsView['endpoints'] | undefined;
  /** The one in the form, and its settings. */
  endpoint: string;
  /**
   * Belongs to `endpoint`. The parent replaces it whenever the endpoint text changes, so the two
   * must be passed from the same state.
   */
  trust: EndpointTrust;
  /** Which settings are being saved; no others can be meanwhile. */
  saving: 'tls' | 'proxy' | undefined;
  onEndpointChange: (endpoint: string) => void;
  /**
   * A state setter, not a plain callback: the fields below hand it a function, so that an answer
   * that arrives late is merged into the trust of that moment.
   */
  onTrustChange: Dispatch<SetStateAction<EndpointTrust>>;
  onSave: () => void;
  /**
   * Gets the endpoint of the row, which need not be the one in the form.
   */
  onRemove: (endpoint: string) => void;
}

/** Says which certificates are trusted, for each compatible server. */
export function EndpointCertificates({
  known,
  endpoint,
  trust,
  saving,
  onEndpointChange,
  onTrustChange,
  onSave,
  onRemove,
}: EndpointCertificatesProps) {
  // Decides the wording of the button alone. With no CA path and no self-signed exception, the
  // request carries a null path and false, which leaves nothing special for the endpoint, hence
  // “Clear”.
  const isSet = trust.caPath !== '' || trust.allowSelfSigned;
  return (
    <SettingsSection title="S3-compatible endpoint certificates">
      {known && known.length > 0 && (
        <ul className="divide-y divide-line overflow-hidden rounded-md border border-line">
          {known.map((one) => (
            <KnownEndpoint
              key={one.endpoint}
              settings={one}
              disabled={!!saving}
              onEdit={() => onEndpointChange(one.endpoint)}
              onRemove={() => onRemove(one.endpoint)}
            />
          ))}
        </ul>
      )}
      <form
        className="flex flex-col gap-3"
        onSubmit={(event) => {
          // Without this the browser would submit the form itself and load the page anew.
          event.preventDefault();
          onSave();
        }}
      >
        <TextField
          label="Endpoint URL"
          aria-label="S3-compatible endpoint URL for TLS settings"
          placeholder="https://minio.internal.example.com:9000"
          value={endpoint}
          onChange={onEndpointChange}
        />
        <EndpointTrustFields
          value={trust}
          onChange={onTrustChange}
          inspects
          caLabel="Custom CA bundle (PEM)"
          caPlaceholder="/path/to/company-root-ca.pem"
          caHint="Added on top of the built-in trusted authorities for this endpoint only."
          selfSignedHint="Applies only to this endpoint's host. Refused for AWS endpoints."
        />
        <Button
          type="submit"
          variant="outline"
          className="self-end"
          disabled={!known || !!saving || endpoint === ''}
          loading={saving === 'tls'}
          loadingText="Saving…"
        >
          {isSet ? 'Save endpoint TLS' : 'Clear endpoint TLS'}
        </Button>
      </form>
    </SettingsSection>
  );
}

interface KnownEndpointProps {
  settings: NetworkSettingsView['endpoints'][number];
  /** A save runs. */
  disabled: boolean;
  /**
   * Does not depend on `disabled`, which reaches the remove button alone.
   */
  onEdit: () => void;
  onRemove: () => void;
}

/** One row of the list. A click anywhere on it puts it into the form. */
function KnownEndpoint({ settings, disabled, onEdit, onRemove }: KnownEndpointProps) {
  const { endpoint, caBundlePath, caError, allowSelfSigned } = settings;
  // Ties the path, the error and the badge to the edit button as its description. That button's
  // `after` layer is stretched over the whole row, which works because the row is the nearest
  // positioned ancestor. The remove button is `relative` and comes later, so it lies above that
  // layer and gets its own clicks.
  const details = useId();
  return (
    <li className="relative flex items-center gap-2 py-1.5 pr-1 pl-3 hover:bg-hover">
      <div className="wrap-anywhere min-w-0 flex-1">
        <button
          type="button"
          aria-label={`Edit TLS settings for ${endpoint}`}
          aria-describedby={details}
          className="text-left font-medium outline-none after:absolute after:inset-0 after:rounded-md focus-visible:after:outline-2 focus-visible:after:outline-accent focus-visible:after:-outline-offset-2"
          onClick={onEdit}
        >
          {endpoint}
        </button>
        <div id={details} className="flex flex-col items-start gap-0.5 text-xs">
          {caBundlePath && <span className="text-muted">CA bundle: {caBundlePath}</span>}
          {caError && <span className="text-danger">{caError}</span>}
          {allowSelfSigned && <StatusBadge variant="danger">Self-signed allowed (insecure)</StatusBadge>}
        </div>
      </div>
      <IconButton
        label={`Remove TLS settings for ${endpoint}`}
        className="relative text-muted"
        disabled={disabled}
        onClick={onRemove}
      >
        <Trash2 aria-hidden />
      </IconButton>
    </li>
  );
}
