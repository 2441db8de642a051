/** The views of Operate, with their titles. */
export const operateViews = {
  overview: 'Overview',
  guardrails: 'Guardrails',
  speed: 'Speed',
  recipes: 'Recipes',
};

export type OperateView = keyof typeof operateViews;

export const isOperateView = (view: string | undefined): view is OperateView =>
  view !== undefined && Object.hasOwn(operateViews, view);
