import { Component, computed, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

/** The picture that the office gets. */
const width = 100;
const height = 70;

/** A sheet to sign on with a finger. Whatever its shape on the screen, it is the whole picture. */
@Component({
  selector: 'app-signature-pad',
  imports: [TranslatePipe],
  template: `
    <svg
      preserveAspectRatio="none"
      [attr.viewBox]="viewBox"
      (pointerdown)="draw('M', $event)"
      (pointermove)="$event.buttons && draw('L', $event)"
    >
      <path vector-effect="non-scaling-stroke" [attr.d]="strokes()" />
    </svg>
    @if (isEmpty()) {
      <span>{{ 'signature.signHere' | translate }}</span>
    }
  `,
  styles: `
    :host {
      display: block;
      position: relative;
    }

    /* Paper and ink, by night too. */
    svg {
      position: absolute;
      width: 100%;
      height: 100%;
      background: Canvas;
      color: CanvasText;
      color-scheme: light;
      touch-action: none;
    }

    /* On the line that one signs on, until the first stroke. */
    span {
      position: absolute;
      inset: auto var(--app-space-5) 25%;
      padding-block-start: var(--app-space-2);
      border-block-start: 2px dashed GrayText;
      color: CanvasText;
      font-size: var(--app-text-m);
      text-align: center;
      color-scheme: light;
      pointer-events: none;
    }

    path {
      fill: none;
      stroke: currentColor;
      stroke-width: 2.5px;
      stroke-linecap: round;
      stroke-linejoin: round;
      pointer-events: none;
    }
  `,
})
export class SignaturePadComponent {
  protected readonly viewBox = `0 0 ${width} ${height}`;
  protected readonly strokes = signal('');

  readonly isEmpty = computed(() => this.strokes() === '');

  clear(): void {
    this.strokes.set('');
  }

  /** A PNG in base64. */
  toPicture(): string {
    const canvas = Object.assign(document.createElement('canvas'), { width, height });
    const context = canvas.getContext('2d') as CanvasRenderingContext2D;
    Object.assign(context, { lineWidth: 1.5, lineCap: 'round', lineJoin: 'round' });
    context.stroke(new Path2D(this.strokes()));
    return canvas.toDataURL('image/png').replace('data:image/png;base64,', '');
  }

  /** Moves the pen, or sets it down, which leaves a dot. A second finger does not count. */
  protected draw(command: 'M' | 'L', event: PointerEvent): void {
    if (event.isPrimary) {
      const sheet = (event.currentTarget as Element).getBoundingClientRect();
      const x = ((event.clientX - sheet.left) / sheet.width) * width;
      const y = ((event.clientY - sheet.top) / sheet.height) * height;
      this.strokes.update((strokes) => `${strokes}${command}${x.toFixed(2)} ${y.toFixed(2)}l0 0`);
    }
  }
}
