import { expect, test } from 'vitest';
import { dateSerial, serialDate } from './dates.ts';
import { evalFormulaText } from './evaluate.ts';
import { FUNCTION_NAMES } from './functions.ts';
import { isGuardFormula, parseFormula } from './parse.ts';
import { formulaLiteral, valueText, valueToFormula } from './text.ts';
import type { CellValue, EvalContext } from './types.ts';
import { colorValue, errorValue, numValue, textValue } from './value.ts';

const CELLS: Record<string, CellValue> = {
  Width: numValue(4, 'in'),
  Name: textValue('abc'),
  Empty: textValue(''),
  'Sheet.3!PinX': numValue(1, 'in'),
  'My shape!Width': numValue(7, 'in'),
};

const context: EvalContext = {
  ref: (sheet, cell) => CELLS[sheet === undefined ? cell : `${sheet}!${cell}`] ?? errorValue('#REF!'),
  info: (name, argument) =>
    name === 'text' ? textValue('Hello') : name === 'id' ? textValue(`${argument}`) : undefined,
  textSize: width => ({ w: width ?? 10, h: 2 }),
  color: () => '#102030',
  act: (action, args) => textValue(`${action} ${args.map(arg => valueText(arg)).join()}`),
  now: () => new Date(2026, 10, 28, 15, 5),
};

/** The result as a cell shows it: 2 in, "text", TRUE, #REF!. */
const shown = (formula: string) => valueToFormula(evalFormulaText(formula, context));

test.each([
  // Units: numbers are added as they measure, and shown in the first unit that says something.
  ['=2 in + 3', '5 in'],
  ['2 ft', '2 ft'],
  [`5' + 3"`, '5.25 ft'],
  ['1 ft * 1 ft', '12 ft'],
  ['10% + 2 in', '2.1 in'],
  ['1 in / 1 cm', '2.54'],
  ['6 in / 2', '3 in'],
  ['(50)%', '50 %'],
  ['45°', '45 deg'],
  // Precedence.
  ['-2^2', '4'],
  ['2^3^2', '512'],
  ['1 + 2 * 3 & "x"', '"7x"'],
  ['1 + 1 = 2', 'TRUE'],
  // Values of one kind where another is asked for.
  ['"2" + 3', '5'],
  ['"2 ft" + 0 in', '24 in'],
  ['"two" + 3', '#VALUE!'],
  ['TRUE + 1', '2'],
  ['"abc" = "ABC"', 'TRUE'],
  ['1 = 1.0000000001', 'TRUE'],
  ['"abc" = 1', 'FALSE'],
  ['"abc" < 1', '#VALUE!'],
  ['1/0', '#DIV/0!'],
  ['10^400', '#VALUE!'],
  // References.
  ['Width*2', '8 in'],
  ['Width[2]', '4 in'],
  ['Sheet.3!PinX + 1', '2 in'],
  ["'My shape'!Width", '7 in'],
  ['TheText', '"Hello"'],
  ['Sheet.9!PinX', '#REF!'],
  ['2 min', '#NAME?'],
  ['NOSUCH(1)', '#NAME?'],
])('%s gives %s', (formula, result) => expect(shown(formula)).toBe(result));

test.each([
  ['IF(1/0, 1, 2)', '#DIV/0!'],
  ['IF(0, 1/0, 2)', '2'],
  ['IF(0, 1)', 'FALSE'],
  ['IF(0, 1, "")', 'FALSE'],
  ['IF(1, , 2)', '""'],
  ['IFERROR(1/0, 7)', '7'],
  ['IFERROR(1 + ABS("abc"), 7)', '7'],
  ['OR(ISERRVALUE(SIN("abc")), ABS("abc"))', 'TRUE'],
  ['ISERRNA(THEMEVAL("none"))', 'TRUE'],
  ['AND(1, 1/0)', 'FALSE'],
  ['OR(1/0, 1)', 'TRUE'],
  ['SUM(1, 1/0)', '#DIV/0!'],
  ['SUM(1, 2 in, 3 cm)', '4.1811 in'],
  ['BOUND(5, 0, 0, 0, 2, 8, 10)', '2'],
  ['BOUND(5, 1, 0, 4, 8)', '4'],
  ['BOUND(5, 1, 1, 4, 8)', '5'],
  ['ROUND(2.54 cm, 0)', '3 cm'],
  ['ROUND(1.005, 2)', '1.01'],
  ['TRUNC(5 cm)', '2.54 cm'],
  ['FLOOR(2.5 in, 1 cm)', '2 in'],
  ['CEILING(2.1 cm, 0.5)', '2.5 cm'],
  ['INT(3 cm / 1 cm)', '3'],
  ['MOD(-1, 3)', '2'],
  ['MOD(1, -3)', '-2'],
  ['MOD(1, 0)', '#DIV/0!'],
  ['SQRT(-1)', '#VALUE!'],
  ['ANG360(-90 deg)', '270 deg'],
  ['ATAN2(1, 0) = PI()/2', 'TRUE'],
  ['LEFT("abc")', '"a"'],
  ['RIGHT("abc", 0)', '""'],
  ['MID("abcd", 2, 2)', '"bc"'],
  ['FIND("B", "abc")', '0'],
  ['FIND("B", "abc", 1, 1)', '2'],
  ['REPLACE("abcd", 2, 2, "-")', '"a-d"'],
  ['SUBSTITUTE("aaaa", "aa", "b", 2)', '"aba"'],
  ['SUBSTITUTE("a.b.c", ".", "$&")', '"a$&b$&c"'],
  ['INDEX(1, "a;b;c")', '"b"'],
  ['INDEX(5, "a;b;c", , 9)', '9'],
  ['LOOKUP("B", "a;b;c")', '1'],
  ['TEXTWIDTH(TheText, 3 in)', '3 in'],
  ['SHAPETEXT("of another")', '"of another"'],
  ['DATE(2026, 13, 1)', '1/1/2027'],
  ['YEAR(DATE(99, 1, 1))', '1999'],
  ['YEAR(0)', '1899'],
  ['WEEKDAY(0)', '6'],
  ['DAYOFYEAR(DATE(2024, 12, 31))', '366'],
  ['DATETIME("2026-11-28T15:05")', '11/28/2026 3:05 PM'],
  ['DATETIME("2026-11-28")', '11/28/2026'],
  ['DATETIME("11/28/2026 3:05 PM") = NOW()', 'TRUE'],
  ['DATETIME("November 28, 2026")', '11/28/2026'],
  ['TIMEVALUE("6:00") = 0.25', 'TRUE'],
  ['DATETIME("2026-02-30")', '#VALUE!'],
  ['DATETIME("Marble 12")', '#VALUE!'],
  ['RGB(300, 0, 16)', 'RGB(255,0,16)'],
  ['HSL(0, 255, 127.5)', 'RGB(255,0,0)'],
  ['RED(2)', '255'],
  ['RED("none")', '#VALUE!'],
  ['GREEN(THEMEVAL("Fill Color"))', '32'],
  ['TINT(RGB(0,0,0), 255)', 'RGB(255,255,255)'],
  ['BLEND(0, 1, 0.5)', 'RGB(128,128,128)'],
  ['THEMEVAL("none", RGB(1,2,3))', 'RGB(1,2,3)'],
  ['ID("x")', '"x"'],
  ['DOCNAME()', '#N/A'],
  ['GOTOPAGE("Page-2")', '"GOTOPAGE Page-2"'],
  ['SETF(GETREF(User.A), 2)', '"SETF User.A,2"'],
  ['SETF(3, 2)', '#REF!'],
])('%s gives %s', (formula, result) => expect(shown(formula)).toBe(result));

test.each([
  ['0.25', '0%', '25%'],
  ['1234.5', '#,##0.00', '1,234.50'],
  ['1234.5', '$#,##0.00', '$1,234.50'],
  ['-1234567', '#,##0', '-1,234,567'],
  ['0.5', '#.##', '.5'],
  ['2 in', '0.00 u', '2.00 in'],
  ['2 in', '0 "units, u"', '2 units, in'],
  ['3', 'Total, 00', 'Total, 03'],
  ['-0.001', '0.0', '0.0'],
  ['2.5 cm', '', '2.5 cm'],
  ['TRUE', 'yes/no', 'TRUE'],
  ['"red"', '@ wine', 'red wine'],
  ['NOW()', 'yyyy-mm-dd', '2026-11-28'],
  ['NOW()', 'hh:nn AM/PM', '03:05 PM'],
  ['NOW()', 'Long Date', 'Saturday, November 28, 2026'],
  ['NOW()', '{{dd.MM.yyyy HH:mm}}', '28.11.2026 15:05'],
  ['DATE(2026, 11, 28)', '', '11/28/2026'],
])('%s in the picture %s is %s', (value, picture, result) => {
  expect(evalFormulaText(`FORMAT(${value}, "${picture.replaceAll('"', '""')}")`, context)).toEqual(textValue(result));
});

test.each([
  ['"open', 'A string is missing its closing quotation mark.'],
  ['Sheet.3! + 1', 'A cell name is missing after "Sheet.3!".'],
  ["'open", 'Unexpected "\'" in the formula.'],
  ['1 ? 2', 'Unexpected "?" in the formula.'],
  ['(1 + 2', '")" was expected.'],
  ['1 +', 'The formula ends too soon.'],
  ['1 + *', 'Unexpected "*" in the formula.'],
  ['1 2 in', 'Unexpected "2 in" after the end of the formula.'],
])('%s is refused: %s', (formula, message) => expect(() => parseFormula(formula)).toThrow(message));

test('what a cell shows for its value evaluates to the same value', () => {
  const values = [
    numValue(2, 'in'),
    numValue(Math.PI / 4, 'deg'),
    textValue('say "so"'),
    colorValue('#0a141e'),
    colorValue('@accent1'),
    colorValue('@accent2+40'),
    numValue(46354.5, 'date'),
  ];
  for (const value of values) {
    const again = evalFormulaText(formulaLiteral(value), context);
    expect(formulaLiteral(again)).toBe(formulaLiteral(value));
    expect(again.k).toBe(value.k);
  }
});

test('arguments left out are counted, and guards are found by their first call', () => {
  expect(parseFormula('F(,1,)')).toMatchObject({ args: [{ v: '' }, { v: 1 }, { v: '' }] });
  expect(['= guard (1)', 'ThemeGuard(1)', '1 + GUARD(1)', 'Guard'].map(isGuardFormula)).toEqual([
    true,
    true,
    false,
    false,
  ]);
});

test('serials keep local calendar fields', () => {
  const date = new Date(2026, 6, 4, 23, 59, 58);
  expect(serialDate(dateSerial(date))).toEqual(date);
  expect(dateSerial(new Date(1899, 11, 31))).toBe(1);
});

test('116 functions are offered', () => {
  expect(FUNCTION_NAMES).toHaveLength(116);
  expect([FUNCTION_NAMES[0], FUNCTION_NAMES.at(-1)]).toEqual(['ABS', 'YEAR']);
});
