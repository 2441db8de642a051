/*
 * Lists the recipes as folding cards, at most one open at a time, because the view holds a single
 * open id and hands each card its share of it. A card keeps which steps are ticked per recipe and
 * bucket, apart from what the tools do. The button of a step goes through openPlace, which turns
 * the place in the recipe data into a call on the workspace props, the money leaks screen or a
 * window event.
 */
import { useEffect, useState } from 'react';
import { openMoneyLeaks } from '../../cost/index.ts';
import { useKeptEdits } from '../../hooks/useKeptEdits.ts';
import { Badge, Button, Checkbox, CollapsibleSection } from '../../ui/index.ts';
import { sendWindowEvent, type WorkspaceProps } from '../../window/index.ts';
import { type Recipe, recipes, type StepPlace } from './recipes.ts';

/** Checklists for what takes several tools. */
export function RecipesView(props: WorkspaceProps) {
  const { request, selectedBucket } = props;
  const [open, setOpen] = useState<string>();
  // Runs again for each new request object, so asking for the same recipe a second time opens it
  // even if the user has closed it since. A request without a recipe leaves the open card as it
  // is.
  useEffect(() => {
    if (request?.recipe) setOpen(request.recipe);
  }, [request]);
  return (
    <>
      <p className="text-muted">
        Each step opens the tool for it, and nothing is changed before you do so there. To tick a step off
        only helps you to keep track.
      </p>
      {Object.entries(recipes).map(([id, recipe]) => (
        <RecipeCard
          key={`${id} ${selectedBucket}`}
          id={id}
          recipe={recipe}
          isOpen={open === id}
          onOpenChange={(isOpen) => setOpen(isOpen ? id : undefined)}
          workspace={props}
        />
      ))}
    </>
  );
}

interface CardProps {
  id: string;
  recipe: Recipe;
  isOpen: boolean;
  onOpenChange: (isOpen: boolean) => void;
  workspace: WorkspaceProps;
}

function RecipeCard({ id, recipe, isOpen, onOpenChange, workspace }: CardProps) {
  const bucketName = workspace.selectedBucket;
  // Ticks are kept as step titles, under the recipe's id and, if one is selected, the bucket. With
  // nothing kept yet the list is empty and no badge shows; two ticks in a recipe of four steps
  // give “2 of 4”.
  const [done = [], setDone] = useKeptEdits<string[]>(`recipe ${id}`, bucketName ? { bucketName } : {});
  const { title, result, steps } = recipe;
  return (
    <CollapsibleSection
      title={title}
      description={result}
      badge={done.length > 0 && <Badge variant="outline">{`${done.length} of ${steps.length}`}</Badge>}
      open={isOpen}
      onOpenChange={onOpenChange}
      className="rounded-lg border border-line p-4"
    >
      <ol className="grid gap-4 pt-2 pl-5">
        {steps.map((step) => {
          const isDone = done.includes(step.title);
          // Only a tool needs a bucket. Screens and workspaces stay within reach without one,
          // which openPlace relies on when it opens a tool without checking.
          const needsBucket = 'tool' in step.place && bucketName === undefined;
          return (
            <li key={step.title} className="flex items-start gap-3">
              <Checkbox
                aria-label={`Done: ${step.title}`}
                className="mt-0.5"
                checked={isDone}
                onCheckedChange={(checked) =>
                  setDone(checked ? [...done, step.title] : done.filter((each) => each !== step.title))
                }
              />
              <div className="min-w-0 flex-1">
                <p className={isDone ? 'text-muted line-through' : 'font-medium'}>{step.title}</p>
                <p className="text-muted">{step.text}</p>
              </div>
              <Button
                variant="outline"
                size="sm"
                disabled={needsBucket}
                title={needsBucket ? 'Select a bucket first' : undefined}
                onClick={() => openPlace(step.place, workspace)}
              >
                {step.open}
              </Button>
            </li>
          );
        })}
      </ol>
    </CollapsibleSection>
  );
}

/**
 * Tells the kinds of place apart by the property that each alone has. The last branch takes
 * whatever screen is left, so a new screen name needs a branch of its own above it or it opens the
 * cost explorer.
 */
function openPlace(place: StepPlace, { selectedBucket, onOpenTool, onNavigate }: WorkspaceProps): void {
  if ('tool' in place) onOpenTool(place.tool, place.tab);
  else if ('workspace' in place) void onNavigate(place.workspace, undefined, place.request);
  else if (place.screen === 'money-leaks') openMoneyLeaks(selectedBucket);
  else sendWindowEvent('mirelo:open-cost-explorer');
}
