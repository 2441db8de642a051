import { Languages } from 'lucide-react';
import {
  Button,
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
  Label,
  Select,
  SelectContent,
  SelectItem,
  SelectTrigger,
  SelectValue,
} from '../../ui/index.ts';
import { type Locale, localeStore, supportedLocales, useTranslation } from '../../window/index.ts';

interface LanguageDialogProps {
  open: boolean;
  onOpenChange(open: boolean): void;
}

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
        <div className="grid gap-1.5">
          <Label htmlFor="interface-language">{t('locale.interface')}</Label>
          <Select
            value={locale}
            onValueChange={(chosen) => localeStore.getState().setLocale(chosen as Locale)}
          >
            <SelectTrigger id="interface-language" aria-label={t('locale.interface')}>
              <SelectValue />
            </SelectTrigger>
            <SelectContent>
              {supportedLocales.map(({ id, label, nativeLabel }) => (
                <SelectItem key={id} value={id}>
                  {nativeLabel} · {label}
                </SelectItem>
              ))}
            </SelectContent>
          </Select>
          <p className="text-muted text-xs">{t('locale.saved')}</p>
        </div>
        <DialogFooter>
          <Button variant="outline" onClick={() => onOpenChange(false)}>
            {t('locale.close')}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
