import type { DeployParams } from '@corvane/bridge/lambda/deployParams.ts';
// Declares the page's `api`.
import type {} from '@corvane/bridge/page/bridge.ts';
import type { Page } from 'playwright-core';

/** Reviews a deploy in the window, and makes what the review has shown. */
export function deployFromWindow(page: Page, params: DeployParams) {
  return page.evaluate(async (settings) => {
    const review = await api.lambdaBuilderPreflight(settings);
    if (!review.success) throw new Error(review.error);
    const { preflightToken } = review;
    return await api.lambdaBuilderDeployWorkflow({ ...settings, preflightToken });
  }, params);
}
