/** What screen readers say of controls that show only an icon, in the interface's languages. */
export const controlNames = {
  menu: {
    de: 'Menü',
    en: 'Menu',
    es: 'Menú',
    fr: 'Menu',
    id: 'Menu',
    lt: 'Meniu',
    pt: 'Menu',
    ru: 'Меню',
  },
  back: {
    de: 'Zurück',
    en: 'Back',
    es: 'Atrás',
    fr: 'Retour',
    id: 'Kembali',
    lt: 'Atgal',
    pt: 'Voltar',
    ru: 'Назад',
  },
  tabs: {
    de: 'Bereiche',
    en: 'Sections',
    es: 'Secciones',
    fr: 'Rubriques',
    id: 'Bagian',
    lt: 'Skyriai',
    pt: 'Seções',
    ru: 'Разделы',
  },
} as const satisfies Record<string, Record<string, string>>;

export type ControlName = keyof typeof controlNames;
