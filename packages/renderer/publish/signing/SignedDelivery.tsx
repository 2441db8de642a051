/*
 * Makes signed links and cookies for a file or folder of one distribution. `SignedDelivery` only
 * checks that there is a distribution; `Signing` holds the form and sends the path, the end time
 * and the key file's location over the bridge. Choosing a key and signing both report through
 * `attempt` into one outcome, which `Result` or a notice then shows.
 */
import type { SignedDelivery as Signed } from '@corvane/bridge/publish/edge.ts';
import { KeyRound } from 'lucide-react';
import { type FormEvent, useState } from 'react';
import { messageOf } from '../../answers/messageOf.ts';
import { dataOf, useChange, useRead, useSingleFlight } from '../../requests/index.ts';
import { formatDateTime } from '../../text/formatDateTime.ts';
import { Button, ChoiceField, CopyButton, FieldHint, InlineNotice, TextField } from '../../ui/index.ts';
import { WorkbenchPanel } from '../../workbench/index.ts';

/**
 * The keys are numbers of hours and enter the calculation of the end time: 168 is 7 × 24, and 720
 * is 30 × 24. A new choice therefore needs its hours as the key.
 */
const hours = { 1: '1 hour', 24: '1 day', 168: '7 days', 720: '30 days' };
/**
 * The keys as strings, `'1'` to `'720'`, since that is how object keys come back from the choice
 * field.
 */
type Hours = `${keyof typeof hours}`;

/**
 * Holds either `signed` or `failure`, not both, as each attempt replaces the whole object. `until`
 * means something only beside `signed`.
 */
interface Outcome {
  signed?: Signed;
  until: string;
  failure?: string;
}

/** Lets somebody see what is not for everybody, for a while. */
export function SignedDelivery({ distributionId }: { distributionId: string | undefined }) {
  return (
    <WorkbenchPanel
      panel="signed-delivery"
      title="Signed links and cookies"
      description="Let somebody see a file or a folder that only your key opens. The key is read from its file for each link, and kept nowhere."
    >
      {distributionId ? (
        <Signing distributionId={distributionId} />
      ) : (
        <p className="text-muted">This needs an environment.</p>
      )}
    </WorkbenchPanel>
  );
}

function Signing({ distributionId }: { distributionId: string }) {
  const [path, setPath] = useState('');
  const [length, setLength] = useState<Hours>('24');
  const [keyFile, setKeyFile] = useState('');
  const [outcome, setOutcome] = useState<Outcome>();
  const groups = useRead({
    key: ['cloudFront', 'keyGroups'],
    request: () => api.zavuEdgeListKeyGroups(),
    isGlobal: true,
  });
  // Used for the hint alone. While the groups load, or if they cannot be read, the hint does
  // without names and signing stays possible.
  const names = dataOf(groups)?.keyGroups.map(({ name }) => name) ?? [];
  const choose = useChange({ request: () => api.zavuDeliveryChoosePrivateKey() });
  const sign = useChange({
    request: (until: string) => api.zavuDeliverySign({ distributionId, path, until, keyFile }),
  });
  // The outcome is replaced only when the work has settled, so an earlier link stays on screen
  // until then. Errors end here as text, so neither of the two callers has to catch them.
  const attempt = async (work: () => Promise<Outcome | undefined>) => {
    try {
      setOutcome(await work());
    } catch (error) {
      setOutcome({ until: '', failure: messageOf(error, 'The link could not be signed') });
    }
  };
  const choosing = useSingleFlight(() =>
    attempt(async () => {
      const { file } = await choose();
      // A reply without a file keeps the key that was chosen before.
      if (file) setKeyFile(file);
      // Clears the outcome, so that a link made earlier does not stay beside a newly chosen key.
      return undefined;
    }),
  );
  const signing = useSingleFlight(() =>
    attempt(async () => {
      // Reckoned when the link is made, not when the length is picked, so a form left open does
      // not eat into the time. `'24'` gives 24 × 3,600,000 = 86,400,000 ms, one day from now,
      // written in UTC.
      const until = new Date(Date.now() + Number(length) * 3_600_000).toISOString();
      // `until` is kept with the link, so that picking another length afterwards does not change
      // the time shown for this one.
      return { signed: await sign(until), until };
    }),
  );
  const submit = (event: FormEvent) => {
    event.preventDefault();
    void signing.run();
  };
  return (
    <form className="grid gap-4" onSubmit={submit}>
      <div className="grid gap-4 @2xl:grid-cols-[1fr_10rem]">
        <TextField
          label="File or folder"
          placeholder="/report.pdf or /docs/*"
          className="font-mono text-xs"
          value={path}
          onChange={setPath}
        />
        <ChoiceField label="Valid for" choices={hours} value={length} onChange={setLength} />
      </div>
      <div className="grid gap-1.5">
        <div className="flex items-end gap-2">
          <div className="min-w-0 flex-1">
            <TextField
              label="Private key"
              placeholder="None chosen"
              readOnly
              value={keyFile}
              onChange={() => {}}
            />
          </div>
          <Button variant="outline" disabled={choosing.isPending} onClick={choosing.run}>
            Choose…
          </Button>
        </div>
        <FieldHint>
          {names.length
            ? `It must belong to a key group that the path trusts. This account has: ${names.join(', ')}.`
            : 'It must belong to a key group that the path trusts.'}
        </FieldHint>
      </div>
      <Button
        type="submit"
        variant="outline"
        className="justify-self-start"
        disabled={!path.trim() || choosing.isPending}
        loading={signing.isPending}
      >
        <KeyRound aria-hidden />
        Make a link
      </Button>
      {outcome?.failure && <InlineNotice variant="danger">{outcome.failure}</InlineNotice>}
      {outcome?.signed && <Result signed={outcome.signed} until={outcome.until} />}
    </form>
  );
}

function Result({ signed, until }: { signed: Signed; until: string }) {
  // Where no signature is asked for, an end time would promise a limit that does not exist, so
  // this case shows neither that nor cookies.
  if (!signed.isNeeded)
    return (
      <InlineNotice variant="warning" title="Anybody gets in there">
        The distribution asks for no signature, so {signed.link} works for everybody who knows it. Give its
        cache behavior a key group to change that.
      </InlineNotice>
    );
  // The cookies are joined as in a `Cookie` request header: `{ a: '1', b: '2' }` becomes `a=1;
  // b=2`.
  return (
    <InlineNotice variant="success" title={`Valid until ${formatDateTime(until)}`}>
      <Secret label="Link" text={signed.link} />
      <Secret
        label="Cookies"
        text={Object.entries(signed.cookies)
          .map(([name, value]) => `${name}=${value}`)
          .join('; ')}
      />
    </InlineNotice>
  );
}

/**
 * The text is cut off only by styling; the copy button gets all of it.
 */
function Secret({ label, text }: { label: string; text: string }) {
  return (
    <div className="mt-1 flex items-center gap-2 text-ink">
      <span className="w-16 shrink-0">{label}</span>
      <code className="min-w-0 flex-1 truncate font-mono text-xs">{text}</code>
      <CopyButton
        label={`Copy ${label.toLowerCase()}`}
        text={text}
        message={`${label} copied`}
        failure="It could not be copied. Select and copy it by hand."
      />
    </div>
  );
}
