/*
 * Lets the user pick what to examine, runs the diagnosis, and shows its findings or why it could
 * not run. The request sets the first target, and a run begins without a click where nothing more
 * is needed from the user. Each run passes through diagnose, whether it comes from the effect, the
 * form or the signed check, and useDiagnosis holds the outcome. The target and the code live here,
 * while the chosen profile belongs to the caller and so outlasts the dialog.
 */
import type { DiagnosisRequest } from '@corvane/bridge/sign-in/authDoctor.ts';
import { ShieldCheck, Stethoscope } from 'lucide-react';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useStore } from 'zustand';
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
  InlineNotice,
  Spinner,
  useCopyText,
} from '../../ui/index.ts';
import type { WindowEvents } from '../../window/index.ts';
import { openNetworkSettings } from '../signInRequests.ts';
import { credentialsStore } from '../stores/credentialsStore.ts';
import { DiagnosisResults } from './DiagnosisResults.tsx';
import { isNetworkRelatedCheck } from './isNetworkRelatedCheck.ts';
import { type Target, TargetFields } from './TargetFields.tsx';
import { useDiagnosis } from './useDiagnosis.ts';
import { useExaminableProfiles } from './useExaminableProfiles.ts';

interface AuthDoctorDialogProps {
  open: boolean;
  /** What it is opened for. */
  request: WindowEvents['mirelo:open-auth-doctor'];
  /** The chosen profile; empty while none is. */
  profile: string;
  /**
   * The dialog keeps no copy, so the caller has to pass the new name back as `profile`.
   */
  onProfileChange: (profile: string) => void;
  /**
   * Called only while no diagnosis runs. The dialog does not hide itself; the caller has to set
   * `open` to false.
   */
  onClose: () => void;
}

/** Tells why signing in works or fails, and what to do about it. */
export function AuthDoctorDialog({
  open,
  request,
  profile,
  onProfileChange,
  onClose,
}: AuthDoctorDialogProps) {
  const { errorMessage, profileName, endpoint: server } = request;
  const sessionEndpoint = useStore(credentialsStore, (state) => state.endpointUrl);
  const region = useStore(credentialsStore, (state) => state.region);
  const confirm = useBillableOperation();
  const copyText = useCopyText();
  // Read from the request on mount alone, so a new request needs a new mount, which the host
  // brings about with a fresh key. A server wins over a profile if both are given.
  const [target, setTarget] = useState<Target>(server ? 'server' : profileName ? 'profile' : 'active');
  // With a profile as the target this is still the session's endpoint. It then serves the network
  // settings only, as diagnose sends an endpoint for a server alone.
  const endpoint = target === 'server' ? server : sessionEndpoint;
  const [code, setCode] = useState('');
  const { profiles, failure } = useExaminableProfiles();
  const { running, result, problem, run, clear } = useDiagnosis();
  // Also false for a profile that is not in the list, and for as long as the list is empty.
  const needsCode = profiles.some(({ name, usesMfa }) => name === profile && usesMfa);
  // For a profile with MFA, "1234" keeps the button disabled and "123456" enables it. The session
  // and a server are ready at once.
  const isReady = target !== 'profile' || (!!profile && (!needsCode || code.length === 6));

  const diagnose = async (more?: Partial<DiagnosisRequest>) => {
    // False for the session, and spreading false adds no keys. An empty code is left out of the
    // request altogether.
    const subject =
      target === 'server'
        ? { endpoint }
        : target === 'profile' && { profileName: profile, ...(code && { mfaCode: code }) };
    // `more` comes last so that verifyKeys can turn the signed request on; the other runs go
    // without it.
    await run({ target, ...subject, errorMessage, includeCompatibleRequest: false, ...more });
    // Each code works once.
    setCode('');
  };

  // Needed because the effect calls begin on mount and again when the number of profiles changes.
  const hasBegun = useRef(false);
  const begin = useEffectEvent(() => {
    // A profile is examined unasked only if the request names it, not if it is merely the one
    // chosen last. Whether it needs a code is unknown until the list is there. For one with MFA in
    // a list of two, begin returns at 0 profiles and again at 2, and the user starts the run.
    const isKnown = target !== 'profile' || (!!profileName && profiles.length > 0 && !needsCode);
    if (hasBegun.current || running || result || !isKnown) return;
    hasBegun.current = true;
    void diagnose();
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: the profiles come later, and one of them may be meant
  useEffect(() => begin(), [profiles.length]);

  const verifyKeys = async () => {
    if (!endpoint) return;
    // The request may be billed, so nothing is sent unless this resolves to a yes.
    const isReviewed = await confirm({
      operation: 's3-compatible-request',
      region: region || 'auto',
      resource: endpoint,
      usage: { requestCount: 1 },
      permissions: ['s3:ListAllMyBuckets'],
      details: [
        'Auth Doctor sends one signed ListBuckets request to the active S3-compatible endpoint to verify the access keys.',
        'The provider may bill it as a LIST request.',
      ],
    });
    if (isReviewed) await diagnose({ includeCompatibleRequest: true });
  };

  // Offered only once a diagnosis of the session has skipped the identity check, and only if that
  // session has an endpoint.
  const canVerifyKeys =
    !!endpoint &&
    target === 'active' &&
    result?.checks.some(({ id, status }) => id === 'identity' && status === 'skipped');

  return (
    <Dialog open={open} onOpenChange={(next) => !next && !running && onClose()}>
      <FramedDialogContent
        hideClose={running}
        className="max-w-dialog"
        onOpenAutoFocus={(event) => {
          // All controls rest while the first diagnosis runs.
          event.preventDefault();
          // Focus goes to the dialog itself, which can take it while the fields are disabled.
          (event.currentTarget as HTMLElement).focus();
        }}
      >
        <FramedDialogHeader>
          <DialogTitle>
            <Stethoscope aria-hidden className="text-muted" />
            Auth Doctor
          </DialogTitle>
          <DialogDescription>
            Explains why sign-in works or fails — credential source, expiry, clock, network, TLS and AWS's
            denial reason — with a fix for each finding. Read-only; secrets never leave the main process.
          </DialogDescription>
        </FramedDialogHeader>
        <DialogBody className="flex flex-col gap-4">
          {errorMessage && (
            <InlineNotice variant="danger" title="Explaining this error">
              {errorMessage}
            </InlineNotice>
          )}
          <form
            className="contents"
            onSubmit={(event) => {
              // Without this the browser would submit the form itself and reload the page.
              event.preventDefault();
              void diagnose();
            }}
          >
            <fieldset disabled={running} className="grid gap-2.5">
              <legend className="mb-1.5 font-medium">What to diagnose</legend>
              <TargetFields
                server={server}
                target={target}
                onTargetChange={(next) => {
                  setTarget(next);
                  // The findings belong to the former target and must not stand beside the new
                  // one.
                  clear();
                }}
                profiles={profiles}
                failure={failure}
                profile={profile}
                onProfileChange={(next) => {
                  // Goes to the host, so the choice is still there when the dialog is mounted
                  // anew.
                  onProfileChange(next);
                  clear();
                }}
                needsCode={needsCode}
                code={code}
                onCodeChange={setCode}
              />
            </fieldset>
            <div className="flex flex-wrap gap-2">
              <Button type="submit" disabled={!isReady} loading={running} loadingText="Diagnosing…">
                {result ? 'Run again' : 'Run diagnosis'}
              </Button>
              {canVerifyKeys && (
                <Button variant="outline" disabled={running} onClick={verifyKeys}>
                  Verify keys with a signed request
                </Button>
              )}
            </div>
          </form>
          {problem && (
            <InlineNotice variant="danger" title="Auth Doctor could not run">
              {problem}
            </InlineNotice>
          )}
          {running && !result && (
            <p role="status" className="flex items-center gap-2 text-muted">
              <Spinner />
              Checking credentials, endpoints, clock and TLS…
            </p>
          )}
          {result && <DiagnosisResults result={result} isOutdated={running} />}
        </DialogBody>
        <FramedDialogFooter>
          {(endpoint || result?.checks.some(isNetworkRelatedCheck)) && (
            <Button
              variant="outline"
              className="mr-auto"
              onClick={() => openNetworkSettings(endpoint ? { endpoint } : {})}
            >
              <ShieldCheck />
              TLS & proxy settings
            </Button>
          )}
          <Button
            variant="outline"
            disabled={!result}
            onClick={() =>
              copyText(result?.report ?? '', {
                copied: { title: 'Report copied', message: 'Secrets and full key IDs are redacted.' },
                failed: { title: 'Copy failed', message: 'Clipboard access was blocked.' },
              })
            }
          >
            Copy redacted report
          </Button>
          <Button variant="outline" disabled={running} onClick={onClose}>
            Close
          </Button>
        </FramedDialogFooter>
      </FramedDialogContent>
    </Dialog>
  );
}
