/*
 * Renders a provider profile as a table with one row per known capability, followed by links to
 * the sources it rests on. The rows follow the order of PROVIDER_CAPABILITIES, and each status
 * becomes a badge through a shared lookup with one exception for checksums.
 */
import {
  type CapabilityStatus,
  type CompatibleProfile,
  PROVIDER_CAPABILITIES,
  type ProviderCapability,
} from '@corvane/bridge/connections/compatibleEndpoints.ts';
import { Fragment } from 'react';
import {
  Button,
  StatusBadge,
  Table,
  TableBody,
  TableCell,
  TableHead,
  TableHeader,
  TableRow,
} from '../../ui/index.ts';
import { openExternalLink } from '../../window/index.ts';
import { providerCapabilityLabels } from './capabilityGate.ts';
import { sourceLinkLabel } from './sourceLinkLabel.ts';

interface SupportLabel {
  label: string;
  tone: 'success' | 'warning' | 'neutral' | 'info';
}

/**
 * Typed as a Record over the status union, so a status added there fails to compile until it gets
 * a label and tone here. The tone is passed on as the badge's variant.
 */
const featureSupportLabels: Record<CapabilityStatus, SupportLabel> = {
  supported: { label: 'Supported', tone: 'success' },
  partial: { label: 'Partial', tone: 'warning' },
  unsupported: { label: 'Hidden', tone: 'neutral' },
  unknown: { label: 'Untested', tone: 'info' },
};

/** What the provider documents of each feature, and where. */
export function ProviderFeatureSupport({ profile }: { profile: CompatibleProfile }) {
  // Each source doubles as the React key of its link, so the list should hold no duplicates.
  const { label, capabilities, sources } = profile;
  return (
    <div className="flex flex-col gap-2 text-xs">
      <Table aria-label={`${label} feature support`} className="text-xs">
        <caption className="sr-only">
          Feature support documented by {label}. Hidden features are not shown in Corvane for this connection;
          untested features stay available.
        </caption>
        <TableHeader>
          <TableRow>
            <TableHead className="h-7 pl-0">Feature</TableHead>
            <TableHead className="h-7">Status</TableHead>
            <TableHead className="h-7 pr-0">Notes</TableHead>
          </TableRow>
        </TableHeader>
        <TableBody>
          {PROVIDER_CAPABILITIES.map((name) => {
            // A note of the profile's own takes precedence. Without one, only an unknown status
            // gets a fallback sentence, and the cell stays blank for the other three.
            const { status, note } = capabilities[name];
            // Within the row, label is the status text and hides the provider's label from the
            // outer scope, which the caption uses.
            const { label, tone } = supportLabelOf(name, status);
            return (
              <TableRow key={name}>
                <TableCell className="h-7 pl-0">{providerCapabilityLabels[name]}</TableCell>
                <TableCell className="h-7">
                  <StatusBadge icon={false} variant={tone} className="whitespace-nowrap">
                    {label}
                  </StatusBadge>
                </TableCell>
                <TableCell className="h-7 py-1 pr-0 text-muted">
                  {note ?? (status === 'unknown' && 'Not documented by the provider.')}
                </TableCell>
              </TableRow>
            );
          })}
        </TableBody>
      </Table>
      {sources.length > 0 && (
        <p>
          Based on:{' '}
          {sources.map((source, index) => (
            <Fragment key={source}>
              {index > 0 && ', '}
              <Button
                variant="link"
                className="text-xs"
                aria-label={`Open ${source}`}
                onClick={() => openExternalLink(source)}
              >
                {sourceLinkLabel(source)}
              </Button>
            </Fragment>
          ))}
        </p>
      )}
    </div>
  );
}

/** Nothing shows the checksums that a provider refuses: the program does without them. */
function supportLabelOf(name: ProviderCapability, status: CapabilityStatus): SupportLabel {
  // The exception copies the entry instead of changing it, since the other rows share that object.
  // For flexibleChecksums with unsupported, the result is the label Avoided with the neutral tone
  // kept; any other capability with that status still reads Hidden.
  const support = featureSupportLabels[status];
  return name === 'flexibleChecksums' && status === 'unsupported'
    ? { ...support, label: 'Avoided' }
    : support;
}
