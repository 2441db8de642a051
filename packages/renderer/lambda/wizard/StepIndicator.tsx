/*
 * Draws the builder's steps as a numbered row and hands the pressed one to `onChoose`. The place
 * of `step` in `lambdaBuilderSteps` decides how each entry looks and whether it can be pressed.
 * Nothing is kept here, so the row moves on only when the parent passes another `step`.
 */
import { Check } from 'lucide-react';
import { mergeClassNames } from '../../ui/index.ts';
import { type LambdaBuilderStep, lambdaBuilderSteps } from '../form/lambdaBuilderForm.ts';
import { lambdaBuilderStepLabels } from '../form/optionTables.ts';

interface Props {
  step: LambdaBuilderStep;
  /** While a deployment runs, the user stays with it. */
  isLocked: boolean;
  /**
   * Also called for the step already shown, as its button stays enabled.
   */
  onChoose: (step: LambdaBuilderStep) => void;
}

/** How far the user has come. It leads back to each earlier step. */
export function StepIndicator({ step, isLocked, onChoose }: Props) {
  // With the third step shown this is 2: the entries at 0 and 1 carry a check mark, the one at 2
  // shows the number 3, and later ones are disabled.
  const current = lambdaBuilderSteps.indexOf(step);
  return (
    <ol aria-label="Steps" className="flex shrink-0 items-center gap-2 border-line border-b px-5 py-3">
      {lambdaBuilderSteps.map((each, index) => (
        <li key={each} className="flex min-w-0 flex-1 items-center gap-2 last:flex-none">
          <button
            type="button"
            aria-current={each === step ? 'step' : undefined}
            disabled={index > current || isLocked}
            className="flex items-center gap-2 rounded-sm font-medium text-sm disabled:opacity-40"
            onClick={() => onChoose(each)}
          >
            <span
              className={mergeClassNames(
                'grid size-6 shrink-0 place-items-center rounded-full border border-line-strong text-xs tabular-nums',
                index <= current && 'border-accent bg-accent text-on-accent',
              )}
            >
              {index < current ? <Check aria-hidden className="size-3.5" /> : index + 1}
            </span>
            <span className="max-md:sr-only">{lambdaBuilderStepLabels[each]}</span>
          </button>
          {index < lambdaBuilderSteps.length - 1 && (
            <span
              aria-hidden
              className={mergeClassNames(
                'h-px min-w-2 flex-1 bg-line-strong',
                index < current && 'bg-accent',
              )}
            />
          )}
        </li>
      ))}
    </ol>
  );
}
