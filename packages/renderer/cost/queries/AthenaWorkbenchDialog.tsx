/*
 * Shows the Athena workbench in a dialog, or a notice where the connection is not to AWS. The
 * workbench holds the state that its tabs share: the editor's text, the query run and the tab on
 * view. Text typed by the user goes through `write`, while queries from the catalog or the query
 * tab go through `replace`, which may ask first. The run state lives above the tabs, so it does
 * not depend on which of them is open.
 */
import { Database } from 'lucide-react';
import { useEffect, useEffectEvent, useState } from 'react';
import { NeedsAws, useProviderCapabilities } from '../../connections/index.ts';
import { useKeptEdits } from '../../hooks/useKeptEdits.ts';
import { askToConfirm, Tabs, TabsContent, TabsList, TabsTrigger, WorkDialog } from '../../ui/index.ts';
import type { ToolDialogProps } from '../../window/index.ts';
import type { AskedQuery } from './askedQuery.ts';
import { CatalogTab } from './catalog/CatalogTab.tsx';
import { QueryTab } from './QueryTab.tsx';
import { SetupTab } from './SetupTab.tsx';
import { useQueryRun } from './useQueryRun.ts';

interface Subject extends Pick<ToolDialogProps, 'bucketName' | 'currentPath'>, Partial<AskedQuery> {
  tab?: string | undefined;
}

interface Props extends Subject {
  isOpen: boolean;
  onOpenChange: (isOpen: boolean) => void;
}

/** Asks what many objects hold, in SQL. The draft is the query that it begins with. */
export function AthenaWorkbenchDialog({ isOpen, onOpenChange, ...subject }: Props) {
  // The workbench is not mounted for a compatible server, so a draft that runs at once is not
  // started there either.
  const { isCompatible } = useProviderCapabilities();
  return (
    <WorkDialog
      open={isOpen}
      onOpenChange={onOpenChange}
      className="w-[95%] max-w-5xl"
      title={
        <>
          <Database aria-hidden />
          Athena Workbench
        </>
      }
      description="Ask in SQL what many objects hold, without downloading them."
    >
      {isCompatible ? (
        <NeedsAws
          feature="Athena"
          description="It cannot read what is on the server that you are connected to."
        />
      ) : (
        <Workbench {...subject} />
      )}
    </WorkDialog>
  );
}

/**
 * Must match the values of the triggers and panels below; a tab that is missing here opens as
 * 'query'.
 */
const tabs = ['query', 'catalog', 'setup'];
const panel =
  'relative mt-0 flex min-h-0 flex-1 flex-col gap-3 -outline-offset-2 overflow-y-auto py-4 pr-3 pl-5 [scrollbar-gutter:stable]';

/**
 * The editor shows `given` if there is one, else `written`, else nothing. `given` is text that was
 * put there and not yet touched; `written` is what is kept between openings.
 */
function Workbench({ bucketName, currentPath, tab = 'query', draft, catalog, runsAtOnce = false }: Subject) {
  const [shown, setShown] = useState(tabs.includes(tab) ? tab : 'query');
  // What somebody writes for the one does not take the place of the other.
  const [written, keep] = useKeptEdits<string>(draft ? 'athena draft' : 'athena', { bucketName });
  /** What the editor was given, until that is changed. */
  const [given, setGiven] = useState(draft);
  const queries = useQueryRun(catalog);
  // Runs on mount, not when the props change later. A new draft for a workbench that is already
  // open neither starts nor enters the editor.
  const begin = useEffectEvent(() => {
    if (draft && runsAtOnce) void queries.starting.run(draft);
  });
  useEffect(begin, []);

  const write = (query: string) => {
    // Has to go first in line before the kept text in the editor: if `given` stayed, it would hide
    // what is typed. An emptied editor keeps undefined, and since `given` is gone too, the opening
    // draft does not come back.
    setGiven(undefined);
    keep(query || undefined);
  };
  /** Puts another query into the editor, unless that would lose one that was neither run nor kept elsewhere. */
  const replace = async (query: string): Promise<boolean> => {
    // Nothing is lost if the text was put there and left unchanged, if it is blank, or if it
    // equals the last run's query. After "SELECT 2" was run, typing a 3 makes the two differ, and
    // the question is asked.
    const isLost = given === undefined && written?.trim() && written !== queries.run?.query;
    const question = {
      title: 'Replace your query?',
      message: 'You have not run what stands in the editor. It will be lost.',
      confirmLabel: 'Replace',
    };
    if (isLost && !(await askToConfirm(question))) return false;
    keep(query);
    // Marks the new text as untouched, so it can itself be replaced without a question until the
    // user edits it.
    setGiven(query);
    return true;
  };
  return (
    <Tabs value={shown} onValueChange={setShown} className="flex min-h-0 flex-1 flex-col">
      <TabsList aria-label="Athena workbench" className="mx-5 mt-4">
        <TabsTrigger value="query">Query</TabsTrigger>
        <TabsTrigger value="catalog">Glue Catalog</TabsTrigger>
        <TabsTrigger value="setup">Setup</TabsTrigger>
      </TabsList>
      <TabsContent value="query" className={panel}>
        <QueryTab
          query={given ?? written ?? ''}
          onChange={write}
          onReplace={replace}
          queries={queries}
          onSetUp={() => setShown('setup')}
        />
      </TabsContent>
      <TabsContent value="catalog" className={panel}>
        <CatalogTab
          bucketName={bucketName}
          currentPath={currentPath}
          onQuery={async (query) => {
            // On a refusal the catalog stays on view, and the editor keeps its text.
            if (await replace(query)) setShown('query');
          }}
        />
      </TabsContent>
      <TabsContent value="setup" className={panel}>
        <SetupTab />
      </TabsContent>
    </Tabs>
  );
}
