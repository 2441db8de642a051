/*
 * Shows a danger notice with a checkbox for the user's consent. The answer is kept by the caller,
 * which renders this while self-signed certificates are allowed and withdraws the consent whenever
 * that choice changes. Nothing is enforced here: the dialog refuses to save an exception without
 * consent.
 */
import { Checkbox, InlineNotice, Label } from '../../ui/index.ts';

interface InsecureCertificateConsentProps {
  acknowledged: boolean;
  /**
   * Gets a plain boolean; a checkbox state other than `true` counts as not agreed.
   */
  onAcknowledge: (acknowledged: boolean) => void;
}

/** Warns of self-signed certificates, and asks the user to agree. */
export function InsecureCertificateConsent({ acknowledged, onAcknowledge }: InsecureCertificateConsentProps) {
  return (
    <InlineNotice variant="danger" title="Insecure: certificate trust is disabled for this endpoint">
      <div className="mt-1 flex flex-col gap-1.5 text-ink text-xs">
        <p>
          Corvane will accept a certificate no authority vouches for. Anyone who can intercept this network
          path could impersonate the server and capture your access keys' signed requests and data. The
          hostname and validity dates are still checked, and the exception never applies to AWS hosts.
        </p>
        <p>Prefer adding the server's CA certificate as a custom CA bundle instead.</p>
        <Label className="mt-1 items-start">
          <Checkbox
            aria-label="I understand the risk of allowing self-signed certificates"
            className="mt-0.5"
            checked={acknowledged}
            onCheckedChange={(state) => onAcknowledge(state === true)}
          />
          I understand the risk and only use this for a server I control.
        </Label>
      </div>
    </InlineNotice>
  );
}
