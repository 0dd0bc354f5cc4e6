/*
 * Lets the user choose a character from a subset, from the recent ones or by its hex code, and
 * inserts it with the insertSymbol command. Both grids and the code field set the same character
 * state, which the status line and the Insert button follow. A character and its font travel as
 * one key, made by symbolKey and split by readSymbolKey. OK and a double click both end in insert,
 * which notes the key, closes the dialog and runs the command, in that order.
 */
import { useContext, useState } from 'preact/hooks';
import { cssFontFamily } from '../../core/text/font-family.ts';
import { run } from '../../ui/commands.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { closeDialog, ThisDialog } from '../../ui/dialog-stack.ts';
import { TextField } from '../../ui/fields.tsx';
import { FormRow, Select } from '../../ui/form-controls.tsx';
import './insert.css';
import {
  charKind,
  charOfCode,
  hexCode,
  noteSymbol,
  readSymbolKey,
  recentSymbols,
  SYMBOL_FONTS,
  SYMBOL_SUBSETS,
  symbolKey,
} from './symbols.ts';
import { type Tile, TileGrid } from './tile-grid.tsx';

const FONTS = SYMBOL_FONTS.map(font => [font, font || '(normal text)'] as const);
const SUBSETS = Object.keys(SYMBOL_SUBSETS).map(name => [name, name] as const);

/**
 * The id is what the grid hands back on a click: the bare character in the subset grid, a whole
 * key in the recent one.
 */
const tile = (id: string, char: string, font: string, label: string): Tile => ({
  id,
  label,
  view: <span style={font ? { fontFamily: cssFontFamily(font) } : undefined}>{char}</span>,
});

function SymbolDialog() {
  const dialog = useContext(ThisDialog);
  const [font, setFont] = useState<string>('');
  const [subset, setSubset] = useState(SUBSETS[0]![0]);
  // Undefined while the typed code names no character. Insert is off then, which is why onOk may
  // use char without a check.
  const [char, setChar] = useState<string>();
  const [code, setCode] = useState('');
  const [recent] = useState(recentSymbols);

  // Keeps the code field in step with the grid: picking © writes 00A9 there.
  const pick = (char: string) => {
    setChar(char);
    setCode(hexCode(char));
  };
  // A recent symbol brings its own font, so the Font list and the subset grid change with it.
  const pickRecent = (key: string) => {
    const { char, font } = readSymbolKey(key);
    pick(char);
    setFont(font);
  };
  // Takes the key as an argument instead of reading the state, so a double click inserts the tile
  // it was made on.
  const insert = (key: string) => {
    const { char: ch, font } = readSymbolKey(key);
    noteSymbol(key);
    // First, so that the text that takes the character has the focus.
    closeDialog(dialog);
    // Without a font the argument has no font property at all, only ch.
    run('insertSymbol', { ch, ...(font && { font }) });
  };
  return (
    <Dialog title="Symbol" width={500} okLabel="Insert" okOff={!char} onOk={() => insert(symbolKey(char!, font))}>
      <FormRow label="Font">
        <Select value={font} options={FONTS} onChange={setFont} width={230} />
      </FormRow>
      <FormRow label="Subset">
        <Select value={subset} options={SUBSETS} onChange={setSubset} width={230} />
      </FormRow>
      <div class="symbols">
        <TileGrid
          label="Symbols"
          tiles={[...SYMBOL_SUBSETS[subset]!].map(char => tile(char, char, font, `${charKind(char)} ${hexCode(char)}`))}
          selected={char ? [char] : []}
          onPick={pick}
          onTake={char => insert(symbolKey(char, font))}
          size={34}
          height={190}
        />
      </div>
      {recent.length > 0 && (
        <div class="symbols">
          <h3>Recently used symbols</h3>
          <TileGrid
            label="Recently used symbols"
            tiles={recent.map(key => {
              // These names hide the state of the same name: a recent tile is drawn in the font it
              // was kept with, not the one now selected.
              const { char, font } = readSymbolKey(key);
              return tile(key, char, font, font || `${charKind(char)} ${hexCode(char)}`);
            })}
            selected={char ? [symbolKey(char, font)] : []}
            onPick={pickRecent}
            onTake={insert}
            size={34}
          />
        </div>
      )}
      <p role="status">
        {char
          ? `${charKind(char)} · U+${hexCode(char)}`
          : code
            ? 'There is no character with this code.'
            : 'Pick a symbol, or type its code.'}
      </p>
      <FormRow label="Character code (hex)">
        <TextField
          value={code}
          width={100}
          testid="symbol-code"
          onChange={code => {
            // Does not go through pick, which would rewrite the field while it is being typed in:
            // 21 is already the code of "!", and would turn into 0021 before 2190 could be
            // finished.
            setCode(code);
            setChar(charOfCode(code));
          }}
        />
      </FormRow>
    </Dialog>
  );
}

registerDialog('symbol', SymbolDialog, { keepsTyping: true });
