/*
 * Lists the Lambda help pages, the builder ahead of the triggers.
 */
import type { DocsPageText } from '../../docsPage.ts';
import { lambdaBuilder } from './lambdaBuilder.ts';
import { triggerManagement } from './triggerManagement.ts';

/**
 * The array order is the reading order.
 */
export const lambdaIntegration: readonly DocsPageText[] = [lambdaBuilder, triggerManagement];
