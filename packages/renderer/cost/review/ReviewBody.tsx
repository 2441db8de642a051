/*
 * Lays out the part of a review that the user reads before answering: Region and resource, costs,
 * IAM actions, scope and the caveats of the estimate. It takes the request for what the action
 * touches and the estimate for what it costs and needs, and keeps no state. Texts of the request
 * and the assumptions pass through visibleName or visibleText before they show.
 */
import { visibleName, visibleText } from '@corvane/bridge/visibleText.ts';
import { ExternalLink, ShieldCheck } from 'lucide-react';
import { type ReactNode, useId } from 'react';
import { Badge, DialogBody, InlineNotice } from '../../ui/index.ts';
import type { BillableOperationEstimate } from '../estimator/estimate.ts';
import { EstimatedCosts } from './EstimatedCosts.tsx';
import type { Review } from './reviews.ts';

/**
 * Typed as a Record over the estimate's own union, so a new kind of Region pricing does not
 * compile until it has words here.
 */
const pricingWords: Record<BillableOperationEstimate['regionPricing'], string> = {
  global: 'global pricing',
  regional: 'regional pricing',
  unavailable: 'rate unavailable',
};

/** What the user is asked to read. */
export function ReviewBody({ review: { request, estimate } }: { review: Review }) {
  // Built once and placed in one of two spots below, whose conditions on isOnlyQuestion exclude
  // each other. Missing or empty details make this undefined or false, which React renders as
  // nothing, so no empty section appears.
  const scope = request.details && request.details.length > 0 && (
    <Section title="Operation scope">
      <Sentences texts={request.details} />
    </Section>
  );
  // The height cap leaves room for the header, acknowledgement and buttons that the dialog puts
  // around this body. A missing resource becomes an empty string and reads "Not specified", as
  // does a name of which visibleName leaves nothing.
  return (
    <DialogBody className="flex max-h-[65dvh] flex-col gap-4 wrap-anywhere select-text py-4">
      <dl className="grid gap-3 sm:grid-cols-2">
        <Fact name="AWS Region">
          <span className="font-mono text-code">{estimate.region}</span>
          <Badge variant="outline">{pricingWords[estimate.regionPricing]}</Badge>
        </Fact>
        <Fact name="Affected resource">
          <span className="break-all">{visibleName(request.resource ?? '') || 'Not specified'}</span>
        </Fact>
      </dl>
      {/* Nothing else says what is lost, so it comes before the costs. */}
      {request.isOnlyQuestion && scope}
      <Section title="Estimated AWS cost">
        <EstimatedCosts estimate={estimate} />
      </Section>
      <Section title="Required IAM actions" icon={<ShieldCheck aria-hidden className="size-4 text-muted" />}>
        <ul className="flex flex-wrap gap-1.5">
          {estimate.permissions.map((permission) => (
            <li key={permission}>
              <code className="block rounded-sm bg-hover px-1.5 py-0.5 text-xs">{permission}</code>
            </li>
          ))}
        </ul>
        <p className="text-muted text-xs">
          These actions must be allowed for the active profile and resource policies. The app does not grant
          permissions.
        </p>
      </Section>
      {!request.isOnlyQuestion && scope}
      <InlineNotice variant="warning" title="Estimate, not a quote.">
        <div className="mt-1 space-y-1.5 text-ink text-xs">
          <Sentences texts={estimate.assumptions} />
          <p className="flex flex-wrap gap-x-3">
            <a
              href={estimate.sourceUrl}
              target="_blank"
              rel="noreferrer"
              className="inline-flex items-center gap-1 underline underline-offset-2"
            >
              {estimate.sourceLabel}
              <ExternalLink aria-hidden className="size-3" />
            </a>
            <span>Prices reviewed {estimate.priceCapturedAt}.</span>
          </p>
        </div>
      </InlineNotice>
    </DialogBody>
  );
}

function Fact({ name, children }: { name: string; children: ReactNode }) {
  return (
    <div className="rounded-md bg-canvas px-3 py-2">
      <dt className="text-muted text-xs">{name}</dt>
      <dd className="mt-0.5 flex flex-wrap items-center gap-2">{children}</dd>
    </div>
  );
}

/**
 * The heading's id names the section, which makes it a region that assistive technology, and the
 * page tests, can find by its title. useId keeps the ids apart when several sections show
 * together.
 */
function Section({ title, icon, children }: { title: string; icon?: ReactNode; children: ReactNode }) {
  const heading = useId();
  return (
    <section aria-labelledby={heading} className="flex flex-col gap-1.5">
      <h3 id={heading} className="flex items-center gap-1.5 font-semibold">
        {icon}
        {title}
      </h3>
      {children}
    </section>
  );
}

/**
 * Each text is its own key, so the same sentence must not occur twice in one list.
 */
function Sentences({ texts }: { texts: readonly string[] }) {
  return (
    <ul className="list-outside list-disc space-y-0.5 pl-4">
      {texts.map((text) => (
        <li key={text}>{visibleText(text)}</li>
      ))}
    </ul>
  );
}
