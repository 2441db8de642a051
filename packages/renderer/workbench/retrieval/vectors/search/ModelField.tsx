/*
 * Settles what the user is told or asked about the model behind an index, from the state that
 * useIndexModel returns. The order of the returns matters: a pending lookup comes first, then a
 * model named by a knowledge base, and only then the user's own pick.
 */
import { visibleName } from '@corvane/bridge/visibleText.ts';
import {
  type EmbeddingModelId,
  embeddingModels,
  fitsModel,
} from '@corvane/bridge/workbench/embeddingModels.ts';
import { formatCount } from '../../../../text/formatNumbers.ts';
import { ChoiceField, InlineNotice } from '../../../../ui/index.ts';
import type { useIndexModel } from './useIndexModel.ts';

type Props = ReturnType<typeof useIndexModel> & { dimension: number };

/** Which model has filled the index: told where that is known, and otherwise picked, once for each index. */
export function ModelField({ dimension, isPending, user, unknown, model, pick }: Props) {
  if (isPending) return <p className="text-muted">Looking which model has filled the index…</p>;
  // The assertion on user holds because useIndexModel derives unknown from that same user's model
  // ARN.
  if (unknown)
    return (
      <InlineNotice variant="warning" title="This index cannot be asked in words here">
        {visibleName(user!.name)} fills it with {unknown}, which Corvane does not know.
      </InlineNotice>
    );
  // A model without a user is one picked earlier. It falls through to the field below, so the pick
  // can still be changed.
  if (user && model)
    return (
      <p className="text-muted text-xs">
        {visibleName(user.name)} fills this index with {embeddingModels[model].name}, which also reads your
        question.
      </p>
    );
  // flatMap removes one level of nesting: [[id, name]] leaves the pair that Object.fromEntries
  // needs, and [] drops a model that does not fit the dimension.
  const choices = Object.entries(embeddingModels).flatMap(([id, { name }]) =>
    fitsModel(id as EmbeddingModelId, dimension) ? [[id, name]] : [],
  );
  if (choices.length === 0)
    return (
      <InlineNotice variant="warning" title="This index cannot be asked in words here">
        No model that Corvane knows makes vectors with {formatCount(dimension)} values.
      </InlineNotice>
    );
  return (
    <ChoiceField
      label="Model that has made its vectors"
      placeholder="Pick the model"
      hint="An index does not tell this. With another model, the search finds anything. Your choice is kept for this index."
      choices={Object.fromEntries(choices) as Record<EmbeddingModelId, string>}
      value={model ?? ''}
      onChange={pick}
    />
  );
}
