/*
 * Renders the tabbed Operate page and decides which of its views is on screen. A view can be
 * chosen by a click on a tab, by the props `section` and `request`, or by a window event that
 * arrives while the page is mounted. All three go through `show`, which drops names that are no
 * Operate view. The chosen view is loaded on demand and gets the workspace props unchanged.
 */
import { type ComponentType, lazy, Suspense, useEffect, useEffectEvent, useState } from 'react';
import { useKeptEdits } from '../hooks/useKeptEdits.ts';
import { Tabs, TabsContent, TabsList, TabsTrigger } from '../ui/index.ts';
import { subscribeWindowEvent, type WorkspaceProps } from '../window/index.ts';
import { AskedPanelContext } from '../workbench/index.ts';
import { isOperateView, type OperateView, operateViews } from './operateViews.ts';

/**
 * The Record type makes the compiler ask for a component for each view. `lazy` needs a module with
 * a default export, so each named export is wrapped as `default`.
 */
const components: Record<OperateView, ComponentType<WorkspaceProps>> = {
  overview: lazy(async () => ({ default: (await import('./overview/OverviewView.tsx')).OverviewView })),
  guardrails: lazy(async () => ({
    default: (await import('./guardrails/GuardrailsView.tsx')).GuardrailsView,
  })),
  speed: lazy(async () => ({ default: (await import('./speed/SpeedView.tsx')).SpeedView })),
  recipes: lazy(async () => ({ default: (await import('./recipes/RecipesView.tsx')).RecipesView })),
};
/**
 * Object.keys is typed as plain strings, hence the cast. The order of the entries in
 * `operateViews` decides the view that opens when none was kept.
 */
const [firstView] = Object.keys(operateViews) as [OperateView];

/** The Operate workspace: what keeps data safe, and what the program does meanwhile. */
export function OperateWorkspace(props: WorkspaceProps) {
  const { section, request } = props;
  const [last, keep] = useKeptEdits<OperateView>('operate view');
  // The kept view counts for the first render only. After that the effect below can replace it.
  const [shown, setShown] = useState(last ?? firstView);
  const show = (view: string | undefined) => {
    if (!isOperateView(view)) return;
    setShown(view);
    keep(view);
  };

  // The effects call the newest `show` through this without having it as a dependency, so the
  // window subscription is made once and not at each render.
  const follow = useEffectEvent(show);
  // The view in the request goes before the section. If both are undefined, `show` returns early
  // and the kept view stays. A new request object leads to its view again, even if it names the
  // same one as before.
  useEffect(() => follow(request?.operateView ?? section), [section, request]);
  // The event carries either the name of a view or an object with a `section`.
  useEffect(
    () =>
      subscribeWindowEvent('mirelo:open-powerhouse', (next) =>
        follow(typeof next === 'string' ? next : next.section),
      ),
    [],
  );

  const View = components[shown];
  return (
    <Tabs
      value={shown}
      onValueChange={show}
      data-testid="operate-workspace"
      className="@container mx-auto flex min-h-full max-w-304 flex-col px-8 py-7"
    >
      <h1 className="font-semibold text-xl">Operate</h1>
      <p className="mt-0.5 text-muted">Keep your data safe, and see what Corvane does with it.</p>
      <TabsList aria-label="Operate" className="mt-4">
        {Object.entries(operateViews).map(([view, title]) => (
          <TabsTrigger key={view} value={view}>
            {title}
          </TabsTrigger>
        ))}
      </TabsList>
      <TabsContent value={shown} className="mt-5 flex flex-1 flex-col gap-4">
        <AskedPanelContext value={request}>
          <Suspense>
            <View {...props} />
          </Suspense>
        </AskedPanelContext>
      </TabsContent>
    </Tabs>
  );
}
