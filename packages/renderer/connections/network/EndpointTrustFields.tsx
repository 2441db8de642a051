/*
 * Edits a trust value that the caller owns: a CA bundle path, typed or picked through the main
 * process, and the exception for self-signed certificates with its consent. Each edit is a
 * function of the latest value, so an answer that arrives late does not undo what was changed
 * meanwhile. The path and what is known of the file belong together: typing drops the old summary
 * and error, and picking a file or leaving the field brings new ones.
 */
import type { CaSummary } from '@corvane/bridge/connections/networkSettings.ts';
import type { Failure } from '@corvane/bridge/failure.ts';
import { type Dispatch, type SetStateAction, useId, useState } from 'react';
import { Button, FieldHint, Input, Label } from '../../ui/index.ts';
import { CaBundleSummary } from './CaBundleSummary.tsx';
import { CheckboxField } from './CheckboxField.tsx';
import type { EndpointTrust } from './endpointTrust.ts';
import { InsecureCertificateConsent } from './InsecureCertificateConsent.tsx';

interface EndpointTrustFieldsProps {
  value: EndpointTrust;
  onChange: Dispatch<SetStateAction<EndpointTrust>>;
  /** Reads the CA bundle as soon as its path was typed. */
  inspects?: boolean;
  caLabel: string;
  caPlaceholder: string;
  caHint?: string;
  selfSignedHint: string;
}

/** The fields that say which certificates of an endpoint are trusted. */
export function EndpointTrustFields({
  value: { caPath, caSummary, caError, allowSelfSigned, acknowledged },
  onChange,
  inspects = false,
  caLabel,
  caPlaceholder,
  caHint,
  selfSignedHint,
}: EndpointTrustFieldsProps) {
  const path = useId();
  // True while the file picker is pending. It disables the button, so a second picker cannot be
  // asked for.
  const [choosing, setChoosing] = useState(false);
  // Merges into the trust at the time of the update, not the one this render saw. `choose` calls
  // it after an await, when the rendered value may be outdated.
  const change = (changes: Partial<EndpointTrust>) => onChange((trust) => ({ ...trust, ...changes }));

  const choose = async () => {
    setChoosing(true);
    try {
      const reply = await api.networkSettingsPickCaBundle();
      // A canceled pick leaves the path and its verdict as they were; `finally` still frees the
      // button.
      if ('canceled' in reply) return;
      // A reply without a path spreads a falsy value, which adds nothing, so the typed path stays
      // and just the verdict changes. A failed reply with a path shows that path together with its
      // error.
      change({ ...(reply.path && { caPath: reply.path }), ...judge(reply) });
    } finally {
      setChoosing(false);
    }
  };

  const inspect = async () => {
    if (!inspects || !caPath.trim()) return;
    // The path is sent trimmed but compared untrimmed below: for “ /company.pem” the main process
    // is asked about “/company.pem”, and the answer counts if the field still reads “
    // /company.pem”.
    const reply = await api.networkSettingsInspectCaBundle({ path: caPath.trim() });
    onChange((trust) =>
      // Another path may stand there by now.
      trust.caPath === caPath ? { ...trust, ...judge(reply) } : trust,
    );
  };

  return (
    <>
      <div className="grid gap-1.5">
        <Label htmlFor={path}>{caLabel}</Label>
        <div className="flex gap-2">
          <Input
            id={path}
            value={caPath}
            placeholder={caPlaceholder}
            spellCheck={false}
            autoComplete="off"
            aria-invalid={!!caError}
            // What was said of another file does not hold for this one.
            onChange={({ target }) => change({ caPath: target.value, caSummary: undefined, caError: '' })}
            onBlur={inspect}
          />
          <Button variant="outline" disabled={choosing} onClick={choose}>
            Choose…
          </Button>
        </div>
        {caHint && <FieldHint>{caHint}</FieldHint>}
        {caSummary && <CaBundleSummary caSummary={caSummary} />}
        {caError && <FieldHint variant="error">{caError}</FieldHint>}
      </div>
      <CheckboxField
        label="Allow self-signed certificate (insecure)"
        hint={selfSignedHint}
        checked={allowSelfSigned}
        // Whoever allows them again has to agree again.
        onChange={(allowed) => change({ allowSelfSigned: allowed, acknowledged: false })}
      />
      {allowSelfSigned && (
        <InsecureCertificateConsent
          acknowledged={acknowledged}
          onAcknowledge={(agreed) => change({ acknowledged: agreed })}
        />
      )}
    </>
  );
}

/** What the main process says of a CA bundle. */
function judge(
  reply: { success: true; summary: CaSummary } | Failure,
): Pick<EndpointTrust, 'caSummary' | 'caError'> {
  // Sets both fields in either case, so a summary never stands beside an error. An empty error
  // text gets a fallback, because an empty `caError` means that nothing is wrong.
  return reply.success
    ? { caSummary: reply.summary, caError: '' }
    : { caSummary: undefined, caError: reply.error || 'Invalid CA bundle' };
}
