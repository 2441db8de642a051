/*
 * Renders a provider's profile as a card: a badge for how the provider came to be known, two lists
 * of facts, a collapsible section on features, and a button to the documentation. Everything comes
 * from the profile passed in, and the card keeps no state of its own. The note on checksums
 * appears only when the profile has a checksum policy.
 */
import type { CompatibleProfile } from '@corvane/bridge/connections/compatibleEndpoints.ts';
import { ExternalLink } from 'lucide-react';
import { Button, CollapsibleSection, StatusBadge } from '../../ui/index.ts';
import { openExternalLink } from '../../window/index.ts';
import { ProviderFeatureSupport } from './ProviderFeatureSupport.tsx';

/**
 * The badge's tone and text for each confidence. 'as const' keeps the tones as literal types
 * instead of plain strings, so the badge's variant can be checked against them. 'detected' and
 * 'selected' share a tone and differ only in the text.
 */
const confidences = {
  detected: ['success', 'Provider detected'],
  selected: ['success', 'Preset selected'],
  custom: ['neutral', 'Unverified custom service'],
} as const;

/** What is known of the provider behind an endpoint. */
export function ProviderProfileCard({ profile, heading }: { profile: CompatibleProfile; heading: string }) {
  const { confidence, guidance, limitations, checksumPolicy, documentationUrl } = profile;
  // There is no fallback: a confidence without an entry above would make this destructuring throw,
  // so a new one needs its pair there.
  const [tone, text] = confidences[confidence];
  return (
    <section aria-label={heading} className="flex flex-col gap-3 rounded-md border border-line p-3 text-xs">
      <div className="flex flex-wrap items-center justify-between gap-2">
        <h3 className="font-semibold text-sm">{heading}</h3>
        <StatusBadge variant={tone}>{text}</StatusBadge>
      </div>
      <div className="grid gap-3 sm:grid-cols-2 sm:gap-5">
        <Facts title="Configuration guidance" facts={guidance} />
        <Facts title="Known boundaries" facts={limitations} />
      </div>
      <CollapsibleSection title="Feature support">
        <ProviderFeatureSupport profile={profile} />
      </CollapsibleSection>
      {checksumPolicy && (
        <p className="text-muted">
          Checksums: Corvane sends flexible checksums only when an operation requires one and uses Content-MD5
          for those, so providers that reject newer SDK defaults keep working.
        </p>
      )}
      <Button
        variant="outline"
        size="sm"
        className="self-start"
        onClick={() => openExternalLink(documentationUrl)}
      >
        Provider compatibility docs
        <ExternalLink aria-hidden />
      </Button>
    </section>
  );
}

/**
 * The text of a fact is also its React key, so no fact may occur twice in one list.
 */
function Facts({ title, facts }: { title: string; facts: readonly string[] }) {
  return (
    <div>
      <h4 className="font-medium">{title}</h4>
      <ul className="mt-1 list-outside list-disc space-y-0.5 pl-4 text-muted">
        {facts.map((fact) => (
          <li key={fact}>{fact}</li>
        ))}
      </ul>
    </div>
  );
}
