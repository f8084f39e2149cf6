import { Observable, take, takeUntil } from 'rxjs';

interface Overlay {
  dismiss(data?: unknown, role?: string): Promise<unknown>;
  onDidDismiss(): Promise<unknown>;
}

/** Closes a dialog, an alert or the like with the first value of a stream, unless it is closed by then. */
export function dismissOn(event: Observable<unknown>, overlay: Overlay, role?: string): void {
  event
    .pipe(take(1), takeUntil(overlay.onDidDismiss()))
    .subscribe(() => void overlay.dismiss(undefined, role));
}
