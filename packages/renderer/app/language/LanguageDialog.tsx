/*
 * Shows the language choice and writes it straight to the locale store, without a confirming step.
 * The parent owns the open state, so the close button merely reports false. Texts and the selected
 * value come from the same translation hook, and so change together.
 */
import { Languages } from 'lucide-react';
import {
  Button,
  ChoiceField,
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '../../ui/index.ts';
import { type Locale, localeStore, supportedLocales, useTranslation } from '../../window/index.ts';

interface LanguageDialogProps {
  open: boolean;
  onOpenChange(open: boolean): void;
}

/**
 * Maps each locale id to its label, so 'ja' gives '日本語 · Japanese'. Object.fromEntries loses the
 * exact key type, hence the cast. The names are built once and stay the same in every interface
 * language.
 */
const languageNames = Object.fromEntries(
  supportedLocales.map(({ id, label, nativeLabel }) => [id, `${nativeLabel} · ${label}`]),
) as Record<Locale, string>;

/** Chooses the interface's language; the window follows at once. */
export function LanguageDialog({ open, onOpenChange }: LanguageDialogProps) {
  const { locale, t } = useTranslation();
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent className="max-w-md">
        <DialogHeader>
          <DialogTitle>
            <Languages aria-hidden className="text-muted" />
            {t('locale.title')}
          </DialogTitle>
          <DialogDescription>{t('locale.description')}</DialogDescription>
        </DialogHeader>
        <ChoiceField
          label={t('locale.interface')}
          hint={t('locale.saved')}
          choices={languageNames}
          value={locale}
          onChange={localeStore.getState().setLocale}
        />
        <DialogFooter>
          <Button variant="outline" onClick={() => onOpenChange(false)}>
            {t('locale.close')}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
