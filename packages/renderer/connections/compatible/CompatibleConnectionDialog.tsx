/*
 * Renders the sign-in form for an S3-compatible server and carries one attempt from submit to
 * result. The form values live in useServerForm; the endpoint among them feeds
 * useEndpointAnalysis, whose verdict drives both the preview and the refusal that disables the
 * submit button. Submitting passes the form, the certificate trust and the cost confirmation to
 * connectToServer, while a stage held here blocks a second submit and closing by the user. Success
 * closes the dialog before the caller is told; a thrown error stays in the dialog with links to
 * diagnosis and network settings.
 */
import { Plug, TriangleAlert } from 'lucide-react';
import { type FormEvent, useEffect, useRef, useState } from 'react';
import { messageOf } from '../../answers/messageOf.ts';
import { useBillableOperation } from '../../cost/index.ts';
import {
  Button,
  Dialog,
  DialogBody,
  DialogDescription,
  DialogTitle,
  FramedDialogContent,
  FramedDialogFooter,
  FramedDialogHeader,
  StatusBadge,
} from '../../ui/index.ts';
import { type EndpointTrust, usualTrust } from '../network/endpointTrust.ts';
import { openAuthDoctor, openNetworkSettings } from '../signInRequests.ts';
import type { SavedAccount } from '../stores/savedAccount.ts';
import { CertificateSection } from './CertificateSection.tsx';
import { connectToServer } from './connectToServer.ts';
import { EndpointPreview } from './EndpointPreview.tsx';
import { ProviderFields } from './ProviderFields.tsx';
import { ProviderList } from './ProviderList.tsx';
import { readProviderHint } from './providerHints.ts';
import { ServerFields } from './ServerFields.tsx';
import { useEndpointAnalysis } from './useEndpointAnalysis.ts';
import { useServerForm } from './useServerForm.ts';

interface CompatibleConnectionDialogProps {
  /** The saved account whose keys are needed anew. */
  account?: SavedAccount | undefined;
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** Called once the user is signed in to the server. */
  onConnected: () => void;
}

/** Signs in to S3-compatible storage. All fields but the secret are still there when the dialog opens again. */
export function CompatibleConnectionDialog({
  account,
  open,
  onOpenChange,
  onConnected,
}: CompatibleConnectionDialogProps) {
  const confirm = useBillableOperation();
  const { form, change, provider, providerError, choose, changeProvider } = useServerForm(account);
  const [trust, setTrust] = useState<EndpointTrust>(usualTrust);
  // Goes from idle to preparing on submit, to connecting when connectToServer calls onSignIn, and
  // back to idle however the attempt ends. Only connecting shows the button as loading and hides
  // the close control, but both busy stages block closing and submitting again.
  const [stage, setStage] = useState<'idle' | 'preparing' | 'connecting'>('idle');
  const [error, setError] = useState('');
  const { endpoint, region, pathStyle, accessKeyId } = form;
  const chosenId = provider?.preset.id;
  // A provider chosen in the list wins. Without one, the hint stored for a saved account counts
  // only while the endpoint is exactly the account's own, so editing a single character of it
  // makes this undefined again.
  const knownId =
    chosenId ?? (account && endpoint === account.endpointUrl ? readProviderHint(endpoint) : undefined);
  const analysis = useEndpointAnalysis({ endpoint, region, pathStyle, provider: knownId });
  // Stays empty while there is no endpoint or no verdict yet, so the submit button is disabled
  // only after an endpoint was actually judged and turned down.
  const refusal = endpoint && analysis?.success === false ? analysis.error : '';
  const isConnecting = stage === 'connecting';

  const providerField = useRef<HTMLInputElement>(null);
  const keyField = useRef<HTMLInputElement>(null);
  const secretField = useRef<HTMLInputElement>(null);
  useEffect(() => {
    // Refs are attached before effects run, so the fields of a provider chosen just now can
    // already be selected. Where no provider field is mounted, the access key field is taken
    // instead. Depending on the id alone keeps typing in those fields from selecting their text
    // again.
    if (chosenId) (providerField.current ?? keyField.current)?.select();
  }, [chosenId]);

  // Who accepted one server's certificate has not accepted another's, which has not failed either.
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is the endpoint's change that counts
  useEffect(() => {
    // Only the acknowledgement is dropped here; the other trust settings survive an edit of the
    // endpoint. Choosing a preset or connecting successfully resets all of them.
    setTrust((current) => ({ ...current, acknowledged: false }));
    setError('');
  }, [endpoint]);

  // Does not look at the stage itself, because connect calls it while still busy. The ways a user
  // can close the dialog check for idle before they get here.
  const close = () => {
    change({ secret: '' });
    setError('');
    onOpenChange(false);
  };

  const connect = async (event: FormEvent) => {
    event.preventDefault();
    // The submit button is not in its loading state while preparing, so a second submit can still
    // arrive then and must end here.
    if (stage !== 'idle') return;
    setStage('preparing');
    setError('');
    try {
      const onSignIn = () => setStage('connecting');
      const connection = { form, provider: knownId, renewed: account, trust, confirm, onSignIn };
      // A falsy result ends the attempt without an error: the dialog stays open with everything
      // typed, and the finally block still returns the stage to idle.
      if (!(await connectToServer(connection))) return;
      // The trust is kept for this server now, and the next one may be another.
      setTrust(usualTrust);
      close();
      onConnected();
    } catch (error) {
      setError(messageOf(error, 'Connection failed'));
    } finally {
      setStage('idle');
    }
  };

  return (
    <Dialog open={open} onOpenChange={(next) => !next && stage === 'idle' && close()}>
      <FramedDialogContent
        hideClose={isConnecting}
        className="h-[min(52rem,calc(100dvh-3rem))] max-w-4xl"
        onOpenAutoFocus={(event) => {
          // With no endpoint filled in, the dialog's default focus applies. Otherwise the cursor
          // goes to the first thing likely missing: a saved account with its access key ID filled
          // in lands on the secret, one without it on the key ID.
          if (!endpoint) return;
          event.preventDefault();
          (accessKeyId ? secretField : keyField).current?.focus();
        }}
      >
        <FramedDialogHeader>
          <DialogTitle>
            <Plug aria-hidden className="text-muted" />
            S3-compatible connection
          </DialogTitle>
          <DialogDescription>
            {account
              ? `Type the secret access key of “${account.label}” again. It is not kept on this computer, or the server accepts it no longer.`
              : 'Connect core Browse and transfer operations to an S3 API endpoint. Features a provider does not implement are hidden.'}
          </DialogDescription>
        </FramedDialogHeader>
        <form noValidate onSubmit={connect} className="contents">
          <div className="flex min-h-0 flex-1">
            <ProviderList
              chosenId={chosenId}
              onChoose={(preset) => {
                choose(preset);
                // Trust set up for an earlier server must not carry over to the preset's. Clearing
                // the choice passes no preset and leaves the trust as it is.
                if (preset) setTrust(usualTrust);
              }}
              className="w-50 shrink-0 overflow-y-auto border-line border-r bg-canvas px-2 py-3"
            />
            <DialogBody className="flex flex-col gap-4">
              {provider && (
                <ProviderFields
                  ref={providerField}
                  provider={provider}
                  error={providerError}
                  onChange={changeProvider}
                />
              )}
              <ServerFields
                form={form}
                onChange={change}
                refusal={refusal}
                keyField={keyField}
                secretField={secretField}
              />
              <EndpointPreview endpoint={endpoint} analysis={analysis} />
              <p className="flex gap-2 text-muted text-xs">
                <TriangleAlert aria-hidden className="size-4 shrink-0 text-warning" />
                HTTPS is required except for localhost/loopback development. URLs with credentials, paths
                (other than Supabase's /storage/v1/s3), query strings, or fragments are rejected. AWS-only
                features such as CloudFront, Access Grants, S3 Tables, and Cost Explorer are not made
                provider-compatible by this connection.
              </p>
              <CertificateSection trust={trust} onChange={setTrust} />
            </DialogBody>
          </div>
          {error && (
            <div
              role="alert"
              className="flex shrink-0 flex-wrap items-center gap-x-4 gap-y-1 border-line border-t px-5 pt-3"
            >
              <StatusBadge variant="danger">{error}</StatusBadge>
              <Button variant="link" onClick={() => openAuthDoctor({ errorMessage: error, endpoint })}>
                Why? Run Auth Doctor
              </Button>
              <Button variant="link" onClick={() => openNetworkSettings({ endpoint })}>
                TLS & proxy settings
              </Button>
            </div>
          )}
          <FramedDialogFooter className={error ? 'border-t-0' : ''}>
            <Button variant="outline" disabled={stage !== 'idle'} onClick={close}>
              Cancel
            </Button>
            <Button
              type="submit"
              loading={isConnecting}
              loadingText="Testing…"
              disabled={!!refusal}
              title={refusal || undefined}
            >
              Test & connect
            </Button>
          </FramedDialogFooter>
        </form>
      </FramedDialogContent>
    </Dialog>
  );
}
