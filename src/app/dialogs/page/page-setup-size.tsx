/*
 * Draws the tabs for printer paper, page size and drawing scale, and converts scales between
 * units. Sizes and margins are in inches throughout; a measure built from the units and scale only
 * decides how they are shown and typed. In a scale, `page` is a length on paper in inches and
 * `drawing` is what it stands for in `unit`. The tabs keep no state and send partial changes
 * through `set`, so values that belong together must go in one call.
 */
import { isEqual } from '../../core/equal.ts';
import { isMetric, pageScaleFactor } from '../../core/model/page-scale.ts';
import { meantSide, PAPER, paperOfSize, sheetSize } from '../../core/model/paper.ts';
import type { Page, PageScale } from '../../core/types/index.ts';
import { drawingPerPage, type Measured, UNITS, unitOf } from '../../core/view/units.ts';
import { PER_INCH } from '../../lib/length-units.ts';
import { numberText } from '../../lib/region.ts';
import { rounded } from '../../lib/round.ts';
import { NumberField } from '../../ui/fields.tsx';
import { Checkbox, FormRow, type Option, RadioGroup, Select } from '../../ui/form-controls.tsx';
import { LengthInput } from '../../ui/length-input.tsx';
import { paperMeasure } from '../../ui/paper-length.tsx';
import type { PageChanges, PageSettings } from './page-settings.ts';
import './page-setup.css';
import { paperOptions } from './paper-options.ts';

/**
 * `settings` has a value for every field, pending changes included, while `set` takes only the
 * fields that change. `page` supplies what the settings don't tell, such as the scale to go back
 * to.
 */
export interface TabProps {
  page: Page;
  settings: PageSettings;
  set: (changes: PageChanges) => void;
}

/**
 * Settings mark a missing scale with null; here the key is left out instead.
 */
const measureOf = ({ units, scale }: PageSettings): Measured => ({ units, ...(scale && { scale }) });

const ORIENTATIONS: readonly Option<boolean>[] = [
  [false, 'Portrait'],
  [true, 'Landscape'],
];

const FITS: readonly Option<PageSettings['fit']>[] = [
  ['actual', 'Adjust to 100% (tile across sheets)'],
  ['fit', 'Fit to 1 sheet'],
];

export function PrintSetup({ settings, set }: TabProps) {
  const measure = paperMeasure(measureOf(settings));
  const papers = paperOptions(measure);
  // A drawing from elsewhere may name a paper of its own.
  const own: Option<string>[] = Object.hasOwn(PAPER, settings.paper) ? [] : [[settings.paper, settings.paper]];
  return (
    <>
      <FormRow label="Printer paper">
        <Select value={settings.paper} options={[...own, ...papers]} onChange={paper => set({ paper })} width={260} />
      </FormRow>
      <FormRow label="Orientation">
        <RadioGroup value={settings.landscape} options={ORIENTATIONS} onChange={landscape => set({ landscape })} />
      </FormRow>
      <FormRow label="Print zoom">
        <RadioGroup value={settings.fit} options={FITS} onChange={fit => set({ fit })} />
      </FormRow>
      <FormRow label="Margins">
        <LengthInput value={settings.margins} measure={measure} min={0} onChange={margins => set({ margins })} />
      </FormRow>
      <Checkbox
        label="Center the drawing on the sheet"
        checked={settings.center}
        onChange={center => set({ center })}
      />
    </>
  );
}

export function PageSize({ settings, set }: TabProps) {
  const { w, h, autoSize } = settings;
  const measure = measureOf(settings);
  // Taken from the page's own sides, not from `settings.landscape`, which is about the printer's
  // paper. A square page counts as portrait.
  const landscape = w > h;
  // A size chosen by hand ends automatic growth in the same change. Turning the page calls `set`
  // directly and so leaves `autoSize` as it is.
  const resize = (size: PageChanges) => set({ ...size, autoSize: false });
  // The longer side fills the outline. A page of 8.5 x 11 is drawn 77.3% wide, and its height
  // follows from the aspect ratio.
  const larger = Math.max(w, h);
  // Empty when the size is no known paper. Only then is "(choose)" among the options, and picking
  // it does nothing.
  const paper = paperOfSize(w, h) ?? '';
  return (
    <div class="page-size">
      <div>
        <Checkbox
          label="Let Orvandel expand the page as needed"
          checked={autoSize}
          onChange={autoSize => set({ autoSize })}
        />
        <FormRow label="Pre-defined size">
          <Select
            value={paper}
            options={[...(paper ? [] : [['', '(choose)'] as const]), ...paperOptions(paperMeasure(measure))]}
            onChange={paper => paper && resize(sheetSize(...PAPER[paper]!, landscape))}
            width="100%"
          />
        </FormRow>
        <FormRow label="Width">
          <LengthInput value={meantSide(w)} measure={measure} above={0} width={110} onChange={w => resize({ w })} />
        </FormRow>
        <FormRow label="Height">
          <LengthInput value={meantSide(h)} measure={measure} above={0} width={110} onChange={h => resize({ h })} />
        </FormRow>
        <FormRow label="Orientation">
          <RadioGroup
            value={landscape}
            options={ORIENTATIONS}
            onChange={wanted => wanted !== landscape && set({ w: h, h: w })}
          />
        </FormRow>
      </div>
      <div class="page-outline">
        <div style={{ width: `${(100 * w) / larger}%`, aspectRatio: `${w} / ${h}` }} />
      </div>
    </div>
  );
}

/**
 * In inches, about 0.3937, as `page` of a scale is.
 */
const CENTIMETRE = 1 / PER_INCH.cm;

/** A centimetre on paper and what it stands for. */
const centimetreOf = (drawing: number): PageScale => ({ page: CENTIMETRE, drawing, unit: 'cm' });

/** A scale as people read it: "1 cm equals 1 m", also where a file tells it of an inch on paper. */
function readable(scale: PageScale): PageScale {
  // Only metric scales told of exactly one inch are recast; the tolerance allows for rounding in
  // files.
  if (!isMetric(scale.unit) || Math.abs(scale.page - 1) > 1e-9) return scale;
  // Both lengths shrink by the same factor, so the ratio holds: 1 inch for 2.54 m becomes 1 cm for
  // 1 m. Rounding clears away the floating-point remainder.
  return { ...scale, page: CENTIMETRE, drawing: rounded(scale.drawing * CENTIMETRE, 6) };
}

/**
 * The select uses positions in this list as its values. The metric entries set one centimetre
 * against as many centimetres as the ratio says, so 1:50 is 1 cm to 50 cm.
 */
const PRESETS: readonly (readonly [caption: string, scale: PageScale | null])[] = [
  ['No scale (1:1)', null],
  ['1/4" = 1\' 0" (Architectural)', { page: 0.25, drawing: 1, unit: 'ft' }],
  ['1/8" = 1\' 0"', { page: 0.125, drawing: 1, unit: 'ft' }],
  ['1/2" = 1\' 0"', { page: 0.5, drawing: 1, unit: 'ft' }],
  ['1" = 1\' 0"', { page: 1, drawing: 1, unit: 'ft' }],
  ['1" = 10\' (Civil)', { page: 1, drawing: 10, unit: 'ft' }],
  ['1" = 20\'', { page: 1, drawing: 20, unit: 'ft' }],
  ['1" = 50\'', { page: 1, drawing: 50, unit: 'ft' }],
  ['1" = 100\'', { page: 1, drawing: 100, unit: 'ft' }],
  ...[1, 20, 50, 100, 200, 500].map(ratio => [`1:${ratio} (Metric)`, centimetreOf(ratio)] as const),
];

/** Scales of plans in metres are found among those in centimetres. */
const isSameScale = (a: PageScale, b: PageScale): boolean =>
  isEqual(a, b) ||
  (isMetric(a.unit) &&
    isMetric(b.unit) &&
    Math.abs(pageScaleFactor({ scale: a }) / pageScaleFactor({ scale: b }) - 1) < 1e-6);

/** The same scale in another unit. */
function inUnit({ page, drawing, unit: old }: PageScale, unit: string): PageScale {
  // Goes through inches: 100 cm to metres is 100 * 0.0254 / 2.54, which is 1. `page` stays, so the
  // ratio does too.
  const same = (drawing * unitOf({ units: unit }).perInch) / unitOf({ units: old }).perInch;
  // Nine significant digits are enough to drop floating-point noise, which would otherwise show up
  // in the number field.
  return { page, drawing: Number(same.toPrecision(9)), unit };
}

/** A preset as a page takes it: a plan in metres stays one in metres. */
const presetFor = (preset: PageScale | null, now: PageScale): PageScale | null =>
  preset && isMetric(preset.unit) && isMetric(now.unit) ? inUnit(preset, now.unit) : preset;

const UNIT_OPTIONS = Object.values(UNITS).map(({ id, label }) => [id, label] as const);

/** The units to choose from, and beside them the present one, such as the miles of a map from another program. */
export const unitOptions = (unit: string) =>
  Object.hasOwn(UNITS, unit) ? UNIT_OPTIONS : [...UNIT_OPTIONS, [unit, unitOf({ units: unit }).label] as const];

/** What a scale begins with, in the page's unit where that is metric. */
function firstScale(page: Page): PageScale {
  // Where paper is measured in inches, the start is one inch to a foot.
  if (paperMeasure(page).units === 'in') return { page: 1, drawing: 1, unit: 'ft' };
  const one = centimetreOf(1);
  // Elsewhere it is 1 cm to 1 cm, told in the page's unit: 10 on a page in millimetres, 0.01 on
  // one in metres. The second argument only lends its unit.
  return isMetric(page.units) ? presetFor(one, { ...one, unit: page.units })! : one;
}

/**
 * The least value for both lengths of a scale, which keeps zero and negative numbers out.
 */
const SMALLEST = 0.001;

/**
 * Choosing Scale brings back the scale that the page has, if any, before falling back on
 * `firstScale`. In the list of presets, a scale that matches none gives -1. The first preset is
 * null and is never matched; picking it takes the scale off.
 */
export function DrawingScale({ page, settings, set }: TabProps) {
  const { w, h } = settings;
  // Recast for display only. Opening the tab changes nothing, but an edit builds on this form and
  // so stores it.
  const scale = settings.scale && readable(settings.scale);
  // Sends the whole scale, since `set` replaces it as one value. This and `shown` count on a scale
  // being there, and are used only in the part drawn when there is one.
  const change = (part: Partial<PageScale>) => set({ scale: { ...scale!, ...part } });
  // Page inches to drawing units: at 1/4 inch to a foot, 8.5 x 11 reads 34 x 44 ft.
  const shown = (inches: number) => numberText(meantSide(inches) * drawingPerPage({ scale: scale! }), 2);
  return (
    <>
      <RadioGroup
        value={scale !== null}
        options={[
          [false, 'No scale (1:1)'],
          [true, 'Scale'],
        ]}
        onChange={isScaled => set({ scale: isScaled ? (page.scale ?? firstScale(page)) : null })}
      />
      {scale && (
        <>
          <FormRow label="Pre-defined scale">
            <Select
              value={PRESETS.findIndex(([, preset]) => preset && isSameScale(preset, scale))}
              options={PRESETS.map(([caption], i) => [i, caption] as const)}
              onChange={i => set({ scale: presetFor(PRESETS[i]![1], scale) })}
              width={260}
            />
          </FormRow>
          <FormRow label="Page length">
            <LengthInput
              value={scale.page}
              measure={paperMeasure(measureOf(settings))}
              min={SMALLEST}
              onChange={length => change({ page: length })}
            />
          </FormRow>
          <FormRow label="equals">
            <NumberField
              value={scale.drawing}
              min={SMALLEST}
              label="Drawing length"
              onChange={drawing => change({ drawing })}
            />
            <Select
              value={scale.unit}
              options={unitOptions(scale.unit)}
              label="Unit of the drawing length"
              onChange={unit => set({ scale: inUnit(scale, unit) })}
              width={130}
            />
          </FormRow>
          <p>{`Page size in measurement units: ${shown(w)} x ${shown(h)} ${scale.unit}`}</p>
          <p>With another scale, shapes that are on the page keep their size on paper.</p>
        </>
      )}
    </>
  );
}
