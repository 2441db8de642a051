/*
 * Renders a fixed row of button samples inside a titled `Section`, with no state and no click
 * handlers, so a press on one starts nothing.
 */
import { RefreshCw } from 'lucide-react';
import { Button } from '../Button.tsx';
import { IconButton } from '../IconButton.tsx';
import { Section } from './Section.tsx';

/** Buttons in their variants and states. */
export function Actions() {
  // The last sample has an icon as its only child, so its wording has to come in as `label`.
  return (
    <Section
      title="Actions"
      description="Default, secondary, destructive, disabled, loading, and icon-only states"
    >
      <div className="flex flex-wrap items-center gap-3">
        <Button>Primary action</Button>
        <Button variant="secondary">Secondary</Button>
        <Button variant="outline">Outline</Button>
        <Button variant="destructive">Delete bucket</Button>
        <Button disabled>Disabled</Button>
        <Button loading loadingText="Uploading">
          Upload
        </Button>
        <IconButton label="Refresh buckets">
          <RefreshCw />
        </IconButton>
      </div>
    </Section>
  );
}
