import { readDayColumns } from '../../../lib/read-days.ts';
import { regionDates } from '../../../lib/region.ts';

/** What the header of a column may say, in English, German and French, the surest first: without accents, spaces and points. */
const WORDS = {
  id: ['id taskid # no', 'nr vorgangsnr', 'n numero'],
  name: [
    'taskname task activity name title event',
    'vorgangsname vorgang aufgabe aufgabenname bezeichnung titel',
    'nomdelatache nom tache activite titre intitule libelle',
  ],
  start: [
    'start startdate begin begins begindate date',
    'anfang beginn startdatum datum',
    'debut datededebut datedebut',
  ],
  finish: ['finish finishdate end enddate due duedate', 'ende enddatum fallig', 'fin datedefin datefin echeance'],
  duration: ['duration dur days', 'dauer tage', 'duree jours'],
  percent: [
    '%complete percentcomplete complete completion progress %',
    '%abgeschlossen abgeschlossen fortschritt',
    '%acheve acheve avancement progression',
  ],
  resources: [
    'resourcename resourcenames resource resources owner assignedto assignee who',
    'ressourcenname ressourcennamen ressource ressourcen verantwortlich',
    'nomsressources nomressource ressource ressources responsable',
  ],
  level: ['outlinelevel level indent', 'gliederungsebene ebene', 'niveauhierarchique niveau'],
  predecessors: ['predecessor predecessors dependson dependencies', 'vorganger', 'predecesseur predecesseurs'],
  notes: [
    'note notes comment comments description',
    'notiz notizen bemerkung bemerkungen beschreibung',
    'remarque remarques commentaire commentaires',
  ],
  milestone: ['milestone', 'meilenstein', 'jalon'],
} as const;

export type PlanField = keyof typeof WORDS;

const FIELDS = Object.keys(WORDS) as PlanField[];

const plain = (title: string): string =>
  title
    .normalize('NFD')
    .toLowerCase()
    .replace(/[^\p{L}\d%#]/gu, '');

const YES_OR_NO = /^([yn]|yes|no|true|false|ja|nein|oui|non)$/i;

export interface PlanColumns {
  /** The place of each column, -1 for those that the table lacks. */
  at: Record<PlanField, number>;
  /** Whether the day stands before the month in the dates, as far as the header tells. */
  dayFirst: boolean;
}

/** Finds the columns of a plan by their header, and by what the rows below it hold where a title has two meanings. */
export function planColumns(header: readonly string[], rows: readonly (readonly string[])[]): PlanColumns {
  const titles = header.map(plain);
  const cells = (at: number) => rows.map(row => row[at]?.trim() ?? '').filter(Boolean);
  const answers = (at: number) => cells(at).length > 0 && cells(at).every(cell => YES_OR_NO.test(cell));
  const hasDays = (at: number) => readDayColumns(cells(at)).unread < cells(at).length;
  const find = (language: number, field: PlanField) => {
    const places = WORDS[field][language]!.split(' ').map(word => titles.indexOf(word));
    return places.find(at => at >= 0 && !(field === 'id' && answers(at))) ?? -1;
  };
  const found = [0, 1, 2].map(language => FIELDS.map(field => find(language, field)));
  const counts = found.map(places => places.filter(at => at >= 0).length);
  const language = counts.indexOf(Math.max(...counts));
  const places = FIELDS.map((field, i) => {
    const own = found[language]![i]!;
    if (own >= 0) return [field, own];
    // Some titles stay in English, such as "Start" and "Name". But "Fin" may be short for "Finance".
    const foreign = found.map(others => others[i]!);
    return [field, foreign.find(at => at >= 0 && (field !== 'finish' || hasDays(at))) ?? -1];
  });
  const at: PlanColumns['at'] = Object.fromEntries(places);
  const isNamed = cells(at.milestone).some(cell => cell.length > 1 && !YES_OR_NO.test(cell));
  // Where nothing else has names, "Milestone" may be the column that does.
  if (at.name < 0 && isNamed) Object.assign(at, { name: at.milestone, milestone: -1 });
  return { at, dayFirst: language > 0 || regionDates().dayFirst };
}
