import { type CatalogTarget, useTranslation } from '../../window/index.ts';
import { isBuilt } from './isBuilt.ts';

/** Marks a control that leads to what this version does not have yet, so that nobody has to click it to learn that. */
export function NotHereYet({ target }: { target: CatalogTarget }) {
  const { t } = useTranslation();
  if (isBuilt(target)) return null;
  return <span className="whitespace-nowrap font-normal text-2xs text-muted">{t('unbuilt.notHereYet')}</span>;
}
