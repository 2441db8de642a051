/*
 * A button styled as a link that hands its address to openExternalLink when clicked; the address
 * is also its title, readable before the click.
 */
import { ExternalLink as Icon } from 'lucide-react';
import { Button } from '../../ui/index.ts';
import { openExternalLink } from '../../window/index.ts';

/** Opens an address in the user's browser. */
export function ExternalLink({ address, children }: { address: string; children: string }) {
  return (
    <Button variant="link" title={address} onClick={() => openExternalLink(address)}>
      {children}
      <Icon aria-hidden className="size-3.5" />
    </Button>
  );
}
