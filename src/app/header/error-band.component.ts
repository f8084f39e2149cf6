import { Component, computed, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import { TranslatePipe } from '@ngx-translate/core';

import { FontSizeDirective } from '../../ui/font-size.directive';
import { SvgIconComponent } from '../../ui/svg-icon.component';
import { HeaderErrorsService } from './header-error';

/** What the driver should know about as long as it lasts, each thing in a row; a row with an arrow can be tapped. */
@Component({
  selector: 'app-error-band',
  imports: [FontSizeDirective, SvgIconComponent, TranslatePipe],
  template: `
    @for (row of rows(); track row.description) {
      @if (row.handler; as handler) {
        <button type="button" [class]="row.className" maxFontSize="20px" (click)="handler()">
          <svg-icon [name]="row.iconName ?? 'info'" />
          <span>{{ row.description | translate: row.parameters }}</span>
          <svg-icon name="chevron-forward" size="small" />
        </button>
      } @else {
        <div [class]="row.className" maxFontSize="20px">
          <svg-icon [name]="row.iconName ?? 'info'" />
          <span>{{ row.description | translate: row.parameters }}</span>
        </div>
      }
    }
  `,
  styleUrl: './error-band.component.css',
  host: { role: 'status' },
})
export class ErrorBandComponent {
  /** A page keeps its address for life, also while others lie over it. */
  private readonly page = inject(Router).url;
  private readonly errors = toSignal(inject(HeaderErrorsService).errors, { initialValue: [] });

  protected readonly rows = computed(() =>
    this.errors().filter(({ supportedPages }) => supportedPages?.test(this.page) ?? true),
  );
}
