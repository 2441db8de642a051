/*
 * Shows two radio groups, two sets of tabs and two folding sections, each in two looks: plain
 * options and cards, tabs with icons and tabs with a count or a dot, a section that starts open
 * and one that starts closed. Each group begins with its `defaultValue` and keeps the choice by
 * itself from then on. Nothing is reported to the outside, so a choice in one changes none of the
 * others.
 */
import { BookOpen, Code, Pencil, Settings } from 'lucide-react';
import { Badge } from '../Badge.tsx';
import { CollapsibleSection } from '../CollapsibleSection.tsx';
import { RadioGroup, RadioGroupOption } from '../RadioGroup.tsx';
import { Tabs, TabsContent, TabsList, TabsTrigger } from '../Tabs.tsx';

/** What shows or means one of several things, and what is folded away. */
export function Selection() {
  // The fragment matters: it leaves the pieces as direct children of the grid in `Fields`, where
  // six pieces in two columns make three rows of pairs. A wrapper around them would squeeze them
  // all into one cell. A `defaultValue` has to equal the `value` of one of its options, as
  // `report` does, or the group starts with nothing chosen. The `history` tab is disabled and so
  // has no content to go with it.
  return (
    <>
      <RadioGroup defaultValue="report" aria-label="Inventory">
        <RadioGroupOption value="off" title="Off" description="Objects are listed when a folder is opened." />
        <RadioGroupOption
          value="report"
          title="Daily report"
          description="AWS writes a list of all objects into a bucket."
        />
        <RadioGroupOption
          value="live"
          title="Live table"
          description="Changes are there within minutes."
          disabledReason="Not available in eu-south-2."
        />
      </RadioGroup>
      <RadioGroup defaultValue="read" aria-label="Access">
        <RadioGroupOption
          card
          icon={<BookOpen />}
          value="read"
          title="Read-only"
          description="Open and copy files. Nothing on S3 can change."
        />
        <RadioGroupOption
          card
          icon={<Pencil />}
          value="write"
          title="Read & write"
          description="Saves, new files, renames and deletes update S3."
        />
      </RadioGroup>
      <Tabs defaultValue="code">
        <TabsList aria-label="Code generator">
          <TabsTrigger value="code">
            <Code />
            Code
          </TabsTrigger>
          <TabsTrigger value="setup">
            <Settings />
            Setup
          </TabsTrigger>
          <TabsTrigger value="history" disabled>
            History
          </TabsTrigger>
        </TabsList>
        <TabsContent value="code">A program that lists the objects of a bucket.</TabsContent>
        <TabsContent value="setup">What to install before it runs.</TabsContent>
      </Tabs>
      <Tabs defaultValue="requests">
        <TabsList aria-label="Drop zones" className="w-full">
          <TabsTrigger value="requests">
            Requests
            <Badge variant="secondary">3</Badge>
          </TabsTrigger>
          <TabsTrigger value="new">
            New
            <span className="size-1.5 rounded-full bg-info" />
          </TabsTrigger>
        </TabsList>
        <TabsContent value="requests">Three people were asked for files.</TabsContent>
        <TabsContent value="new">Ask somebody for files.</TabsContent>
      </Tabs>
      <CollapsibleSection title="Versions" badge={<Badge variant="secondary">5</Badge>} defaultOpen>
        The latest is from this morning.
      </CollapsibleSection>
      <CollapsibleSection
        icon={<Settings />}
        title="Advanced settings"
        description="Architecture, environment, concurrency, retries"
      >
        They seldom need to be changed.
      </CollapsibleSection>
    </>
  );
}
