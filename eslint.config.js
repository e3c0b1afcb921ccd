/*
 * Builds the lint rules in three layers: a typed base for TypeScript files, a ban on the
 * framework's index for `src`, and one block for each folder in `above` that forbids imports
 * against the layer order. The tables hold the order; `besides` turns one of them into a pattern,
 * and the last `map` joins everything into the options of a single rule. When two blocks set the
 * same rule for a file, the later options replace the earlier ones instead of adding to them. That
 * is why the folder blocks come last and name `ionicIndex` again.
 */
import tseslint from 'typescript-eslint';

/** Imports point one way: pages → components → usercontent | content → services → platform. */
const above = {
  'src/platform': ['services', 'content', 'usercontent', 'components', 'pages', 'app'],
  'src/services': ['content', 'usercontent', 'components', 'pages', 'app'],
  'src/content': ['usercontent', 'components', 'pages', 'app'],
  'src/usercontent': ['content', 'components', 'pages', 'app'],
  'src/components': ['pages', 'app'],
  'src/pages': ['app'],
  host: ['content', 'usercontent', 'components', 'pages', 'app'],
  library: ['usercontent', 'components', 'pages', 'app'],
  tools: ['components', 'pages', 'app'],
};
/**
 * Folders that may not import Angular or Ionic. Each entry has to equal a key of `above`, because
 * `includes(folder)` compares with those keys.
 */
const plain = ['src/services', 'src/content', 'src/usercontent'];

/** Beside the app's own sources: tools → library → host. */
const beside = {
  src: ['host', 'library', 'tools', 'tests'],
  host: ['library', 'tools', 'tests'],
  library: ['tools', 'tests'],
  tools: [],
};
/** From inside `src` two steps lead out; `src/platform` has a folder `host` of its own. */
const besides = (folder) => {
  // `src/pages` gives `{2,}`, so `../../host/x` is caught but `../host/x` is not; `host` gives
  // `+`, so one step up is enough there. For `tools` the list is empty and no pattern comes back,
  // so the spread below adds nothing.
  const [top] = folder.split('/');
  const way = top === 'src' ? '{2,}' : '+';
  return beside[top].length ? [{ regex: `^(\\.\\./)${way}(${beside[top].join('|')})/` }] : [];
};

/** Whoever imports from the framework's index loads all components that any screen uses. */
const ionicIndex = {
  name: '@ionic/angular',
  message: 'Import each component from its own path, as "@ionic/angular/ion-item".',
};

/**
 * The folder blocks ignore `*.test.ts`, so tests may import across the layers; under `src` they
 * keep the ban on the index from the block before.
 */
export default tseslint.config(
  { ignores: ['dist', '.angular', 'node_modules', '.data', '**/*.mjs', '**/*.js'] },
  {
    files: ['**/*.ts'],
    extends: [tseslint.configs.recommendedTypeChecked],
    languageOptions: { parserOptions: { projectService: true, tsconfigRootDir: import.meta.dirname } },
    rules: {
      '@typescript-eslint/no-explicit-any': 'off',
      '@typescript-eslint/no-unsafe-assignment': 'off',
      '@typescript-eslint/no-unsafe-member-access': 'off',
      '@typescript-eslint/no-unsafe-argument': 'off',
      '@typescript-eslint/no-unsafe-return': 'off',
      '@typescript-eslint/no-unsafe-call': 'off',
      '@typescript-eslint/require-await': 'off',
      '@typescript-eslint/unbound-method': 'off',
      '@typescript-eslint/no-non-null-assertion': 'off',
      '@typescript-eslint/prefer-promise-reject-errors': 'off',
      '@typescript-eslint/only-throw-error': 'off',
      '@typescript-eslint/no-empty-function': 'off',
      '@typescript-eslint/restrict-template-expressions': 'off',
      '@typescript-eslint/no-misused-promises': ['error', { checksVoidReturn: { inheritedMethods: false } }],
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_' }],
      'no-empty': 'error',
    },
  },
  { files: ['src/**/*.ts'], rules: { 'no-restricted-imports': ['error', { paths: [ionicIndex] }] } },
  ...Object.entries(above).map(([folder, forbidden]) => ({
    files: [`${folder}/**/*.ts`],
    ignores: ['**/*.test.ts'],
    rules: {
      'no-restricted-imports': [
        'error',
        {
          paths: [ionicIndex],
          patterns: [
            ...[{ group: forbidden.map((name) => `**/${name}/**`) }, ...besides(folder)].map((pattern) => ({
              ...pattern,
              message: `${folder}/ doesn't know these folders.`,
            })),
            ...(plain.includes(folder)
              ? [{ group: ['@angular/*', '@ionic/*'], message: 'Services are plain classes, without the framework.' }]
              : []),
          ],
        },
      ],
    },
  })),
);
