/*
 * Turns rows of amounts into a chart of horizontal bars and returns it; whoever calls has to
 * destroy it before drawing on the same canvas again. Font and colours are read from the computed
 * style of the canvas while the chart is being made, so a new theme needs a new drawing. A small
 * plugin writes the texts at the ends of the rows, into room on the right that the layout has set
 * aside by measuring those texts.
 */
import { BarController, BarElement, CategoryScale, Chart, LinearScale, Plugin, Tooltip } from 'chart.js';

import { showAmount } from '../model/amount';
import type { Bars } from './bars';

// Chart.js knows only the parts that are registered. Without the controller, the element or the
// scales used below, making the chart would throw.
Chart.register(BarController, BarElement, CategoryScale, LinearScale, Tooltip);

/** Draws with the font and the colours that the canvas has from the theme. */
export function drawBars(canvas: HTMLCanvasElement, { labels, series, isStacked, ends, symbol }: Bars) {
  const style = getComputedStyle(canvas);
  const colour = (name: string): string => style.getPropertyValue(`--app-${name}`).trim();
  const size = parseFloat(style.fontSize);
  const font = { family: style.fontFamily, size };

  const measure = canvas.getContext('2d');
  const widthOf = (text: string): number => {
    if (measure) {
      // The same font as the plugin writes with. Measured in another one, the room on the right
      // would not fit the texts.
      measure.font = `600 ${size}px ${style.fontFamily}`;
    }
    return measure?.measureText(text).width ?? 0;
  };

  /** There is no room above a bar on a narrow phone, but always at its end. */
  const rowEnds: Plugin<'bar'> = {
    id: 'rowEnds',
    afterDatasetsDraw(chart) {
      const { ctx, data } = chart;
      // The plugin shares the context with Chart.js, so its font and fill are put back afterwards.
      ctx.save();
      ctx.font = `600 ${size}px ${style.fontFamily}`;
      ctx.fillStyle = colour('text');
      ctx.textBaseline = 'middle';
      ends?.forEach((text, row) => {
        const bars = data.datasets.map((_, index) => chart.getDatasetMeta(index).data[row]);
        // The largest x is the end of the longest bar, or of the whole stack. With a 16px font and
        // a widest text of 40px the layout keeps 56px: the text starts 8px after the bar and 8px
        // are left over.
        ctx.fillText(text, Math.max(...bars.map(({ x }) => x)) + size / 2, bars[0].y);
      });
      ctx.restore();
    },
  };

  return new Chart(canvas, {
    type: 'bar',
    data: {
      labels: [...labels],
      datasets: series.map(({ name, colour: own, amounts }) => ({
        label: name,
        data: [...amounts],
        backgroundColor: colour(`chart-${own}`),
        // Keeps the parts of a stacked bar apart.
        borderColor: colour('surface'),
        borderWidth: isStacked ? { right: 2 } : 0,
        borderRadius: isStacked ? 2 : 6,
        borderSkipped: false,
        categoryPercentage: 0.8,
        barPercentage: 0.9,
      })),
    },
    options: {
      indexAxis: 'y',
      animation: false,
      maintainAspectRatio: false,
      layout: { padding: { right: ends ? Math.max(0, ...ends.map(widthOf)) + size : 0 } },
      interaction: { mode: 'index', axis: 'y', intersect: false },
      scales: {
        x: { display: false, stacked: isStacked, beginAtZero: true },
        y: {
          stacked: isStacked,
          grid: { display: false },
          border: { color: colour('line') },
          ticks: { color: colour('muted'), font, autoSkip: false },
        },
      },
      plugins: {
        tooltip: {
          enabled: series.length > 1,
          backgroundColor: colour('notice'),
          titleColor: colour('on-notice'),
          bodyColor: colour('on-notice'),
          titleFont: font,
          bodyFont: font,
          callbacks: {
            // The bars lie on their side, so the amount is on x, not on y.
            label: ({ dataset, parsed }) => ` ${dataset.label}: ${showAmount(parsed.x, symbol)}`,
          },
        },
      },
    },
    plugins: [rowEnds],
  });
}
