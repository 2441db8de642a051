/*
 * Builds a link from a bucket, prefix, profile and region, and lets the user edit the prefix
 * before copying it. The link is made afresh on each render, so it follows both the props and the
 * typing. DeepLinkPanel keeps only the edited prefix, tied to the place it was typed for, while
 * LinkField keeps the outcome of copying. When no link can be made, the link is empty, the reason
 * is shown and the copy button is disabled.
 */
import { Check, Copy } from 'lucide-react';
import { useId, useState } from 'react';
import { answerOf } from '../../answers/answerOf.ts';
import { messageOf } from '../../answers/messageOf.ts';
import { Button, ExactName, FieldHint, Label, Textarea, TextField } from '../../ui/index.ts';
import { buildDeepLink, type DeepLink, isLinkRegion, parseDeepLink } from '../../window/index.ts';

interface Props extends Partial<DeepLink> {
  /** Empty when none is selected. */
  bucket: string;
  /**
   * Told only of what the user types, not of a prefix that arrives through the props.
   */
  onPrefixChange?: (prefix: string) => void;
}

/** Makes a link that opens a folder in the program, and copies it. */
export function DeepLinkPanel({ bucket, profile = '', onPrefixChange, ...given }: Props) {
  // Identifies the bucket and folder that were given. JSON keeps the two parts distinct, which
  // plain joining would not: "a" with "bc" and "ab" with "c" would look alike.
  const place = JSON.stringify([bucket, given.prefix]);
  const [edited, setEdited] = useState<{ place: string; prefix: string }>();
  // An edit counts only for the place where it was typed, so another folder replaces it without an
  // effect. A prefix that the user has emptied stays empty and does not fall back to the given
  // one.
  const prefix = (edited?.place === place ? edited.prefix : given.prefix) ?? '';
  // Without its Region the place opens all the same, as a compatible server has only one.
  const region = given.region && isLinkRegion(given.region) ? given.region : '';
  const { link, fault } = makeLink({ bucket, prefix, profile, region });
  return (
    <div className="grid gap-4">
      <ul className="grid grid-cols-[auto_1fr] gap-x-3 gap-y-1">
        <Fact name="Bucket" value={bucket} otherwise="Not selected" />
        <Fact name="Profile" value={profile} otherwise="Current profile" />
        <Fact name="Region" value={region} otherwise="Current region" />
      </ul>
      <TextField
        label="Prefix"
        aria-label="Deep link prefix"
        placeholder="optional/prefix/"
        value={prefix}
        onChange={(text) => {
          // Stored with the current place, which is what makes the edit lapse when the bucket or
          // the given prefix changes.
          setEdited({ place, prefix: text });
          onPrefixChange?.(text);
        }}
      />
      <LinkField key={link} link={link} fault={fault} />
    </div>
  );
}

/**
 * An empty value shows the fallback text, so the user sees what the link leaves open.
 */
function Fact({ name, value, otherwise }: { name: string; value: string; otherwise: string }) {
  return (
    <li className="col-span-2 grid grid-cols-subgrid">
      <span className="text-muted">{name}: </span>
      {value ? <ExactName name={value} className="wrap-anywhere" /> : otherwise}
    </li>
  );
}

/** The link with the button that copies it. Mount it anew for each link. */
function LinkField({ link, fault }: { link: string; fault: string | undefined }) {
  const id = useId();
  // Undefined until the first attempt. It is cleared by mounting anew: the panel uses the link as
  // key, so "Copied" does not linger beside a changed link.
  const [outcome, setOutcome] = useState<'copied' | 'refused'>();
  const copy = async () => {
    try {
      // A reply that reports a refusal ends in the catch block just like a rejected call.
      await answerOf(api.copyCorvaneDeepLink(link));
      setOutcome('copied');
    } catch (error) {
      console.warn('[deep-links] The link was not copied:', error);
      setOutcome('refused');
    }
  };
  const refusal = 'Could not copy the link. Select the link below and copy it manually.';
  // A refused copy needs a link and a fault means there is none, so the two messages do not
  // compete.
  const alert = outcome === 'refused' ? refusal : fault;
  return (
    <div className="grid gap-1.5">
      <Label htmlFor={id}>Corvane link</Label>
      {alert && <FieldHint variant="error">{alert}</FieldHint>}
      <Textarea
        id={id}
        readOnly
        rows={3}
        value={link}
        aria-label="Corvane deep link"
        className="max-h-40 resize-none break-all border-line bg-canvas font-mono text-code"
        onFocus={(event) => event.target.select()}
      />
      <div className="mt-1 flex items-start justify-between gap-4">
        <p className="text-pretty text-muted text-xs">
          Open this link with Corvane installed to return to this location. Links contain resource names and
          profile labels, never AWS credentials, and do not grant access.
        </p>
        <Button size="sm" disabled={!link} onClick={copy}>
          {outcome === 'copied' ? <Check aria-hidden /> : <Copy aria-hidden />}
          {outcome === 'copied' ? 'Copied' : 'Copy deep link'}
        </Button>
      </div>
    </div>
  );
}

/** The link, or what stands in its way. */
function makeLink(place: DeepLink): { link: string; fault?: string } {
  // Faults become a value here instead of an exception, as this runs during rendering, where a
  // throw would take the panel down.
  try {
    const link = buildDeepLink(place);
    // Reads the link back the way it is read when opened. The result is dropped; what matters is
    // that it throws for a link that could not be opened.
    parseDeepLink(link);
    return { link };
  } catch (error) {
    return { link: '', fault: messageOf(error, 'Could not generate a Corvane link.') };
  }
}
