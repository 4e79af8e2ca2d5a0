/*
 * Turns a pen into the SVG shapes of one scene, chosen by its key in the record at the end. Later
 * shapes cover earlier ones, so a returned string runs from back to front. Pieces kept in a
 * constant take their random values when it is made, not where it is placed; moving such a line
 * changes the picture for the same seed. Scenes that don't fill the whole area leave the sky from
 * `drawPicture` visible.
 */
import { box, circle, line, path, type Pen } from './drawing';

// Each scene fills 400 by 300; faces fill the square in its middle.

type Scene = (pen: Pen) => string;

/**
 * Starts at the lower left corner, climbs to `top`, and crosses in ten steps of 40 to the right
 * edge. With top 150 and height 34, those ten points lie between 116 and 184. The stroke in the
 * same colour rounds the peaks.
 */
function ridge({ between }: Pen, top: number, height: number, colour: string): string {
  let d = `M0 300V${top}`;
  for (let x = 40; x <= 400; x += 40) d += `L${x} ${top + between(-height, height)}`;
  return path(`${d}V300z`, colour, `stroke="${colour}" stroke-width="6" stroke-linejoin="round"`);
}

/**
 * A triangle with its foot at `y` and its tip above `x`. The base is twice the sideways step,
 * which keeps it symmetrical: at height 34 the step is 10 and the base 20.
 */
function tree({ between, colours }: Pen, x: number, y: number): string {
  const height = between(26, 60);
  return path(`M${x} ${y - height}l${height / 3.4} ${height}h-${height / 1.7}z`, colours[4]);
}

/**
 * The ridges come nearer as they are drawn: each starts lower and is flatter than the one before.
 * The trees stand about the last one, whose edge runs between 237 and 253.
 */
const mountain: Scene = (pen) => {
  const { colours, between, repeat } = pen;
  return (
    circle(between(70, 330), between(50, 110), between(16, 34), colours[5]) +
    ridge(pen, 150, 34, colours[2]) +
    ridge(pen, 195, 22, colours[3]) +
    ridge(pen, 245, 8, colours[4]) +
    repeat(9, () => tree(pen, between(0, 400), between(246, 262)))
  );
};

const book: Scene = ({ colours, between, repeat, choose }) => {
  // The table's top. Each book first lifts `y` by its own height and is drawn from there, so it
  // rests on the one below; five books end between 150 and 90.
  let y = 240;
  const stack = repeat(5, () => {
    const height = between(18, 30);
    const width = between(150, 220);
    const x = 190 - width / 2 + between(-14, 14);
    const colour = choose([colours[2], colours[3], colours[5], colours[4]]);
    y -= height;
    return box(x, y, width, height, colour, 'rx="3"') + box(x + 14, y + 5, 5, height - 10, colours[0]);
  });
  // The shade is a half circle around x 330, and the stand drawn later runs from its flat side at
  // 92 down to the table at 240.
  const lamp =
    circle(330, 92, 62, colours[5], 'opacity=".35"') + path('M300 92a30 30 0 0 1 60 0z', colours[4]);
  return box(0, 240, 400, 60, colours[3]) + lamp + box(328, 92, 4, 148, colours[4]) + stack;
};

const plant: Scene = ({ colours, between, repeat, choose }) => {
  const pot = (i: number) => {
    const x = 70 + i * 88;
    const top = between(110, 170);
    // `side` is 1 or -1 and mirrors the leaf. The second curve leads back by exactly what the
    // first went out, 42 across and 4 down, so the leaf closes at the stem.
    const leaf = (side: number, y: number) =>
      path(`M${x} ${y}q${side * 34} -26 ${side * 42} 4q${side * -24} 12 ${side * -42} -4z`, '#5E8F57');
    const leaves = repeat(4, (n) => leaf(n % 2 ? 1 : -1, top + 18 + n * 20));
    const fruit = repeat(3, () =>
      circle(x + between(-26, 26), top + between(20, 80), between(6, 10), choose(['#E0503F', '#F0A23B'])),
    );
    // The pot comes last to hide the stem's end: the stem reaches 232 and the pot begins at 226.
    return (
      line(`M${x} 232V${top}`, '#4C7A4A', 4) +
      leaves +
      fruit +
      path(`M${x - 30} 226h60l-8 46h-44z`, choose([colours[3], '#B8694A', colours[4]]))
    );
  };
  return (
    box(40, 24, 320, 170, colours[0], 'opacity=".7" rx="6"') +
    line('M200 24V194M40 110H360', colours[1], 5) +
    box(0, 268, 400, 32, colours[2]) +
    repeat(4, pot)
  );
};

const food: Scene = ({ colours, between, repeat, choose }) => {
  const tones = ['#D9483B', '#F0A23B', '#6E9B52', '#F6E3B4', '#8C4A2F', '#EFC75E'];
  // A piece lies at most 66 from the centre and has a radius of at most 17. That makes 83, so it
  // stays within the filling's 88.
  const pieces = repeat(26, () => {
    const angle = between(0, 6.28);
    const away = between(0, 66);
    return circle(200 + Math.cos(angle) * away, 150 + Math.sin(angle) * away, between(7, 17), choose(tones));
  });
  return (
    box(0, 0, 400, 300, colours[2]) +
    circle(206, 158, 112, '#000', 'opacity=".12"') +
    circle(200, 150, 110, '#FBFAF6') +
    circle(200, 150, 88, choose(['#7A3B22', '#D8A45B', '#B85C38'])) +
    pieces +
    line('M330 40L290 270M350 46L316 272', colours[4], 7)
  );
};

const street: Scene = ({ colours, between, repeat, choose }) => {
  // Houses are 78 wide and start 82 apart, from -10 to 318. Even the shortest reaches down to 276,
  // so the street, which begins at 262 and is drawn later, covers their feet.
  const house = (i: number) => {
    const x = i * 82 - 10;
    const top = between(96, 150);
    // Two columns and two rows: `n % 2` gives the column and half of `n`, rounded down, the row.
    const windows = repeat(4, (n) =>
      box(
        x + 16 + (n % 2) * 30,
        top + 22 + Math.floor(n / 2) * 42,
        16,
        24,
        choose([colours[5], colours[1], colours[4]]),
      ),
    );
    return (
      box(x, top, 78, 180, choose([colours[2], colours[3], '#E9DCC3'])) +
      path(`M${x - 8} ${top}q48 -34 94 0z`, colours[4]) +
      windows
    );
  };
  const lantern = (i: number) => circle(40 + i * 80, 210 + between(-6, 6), 9, '#E0503F');
  return (
    repeat(5, house) +
    box(0, 262, 400, 38, colours[4]) +
    line('M0 196Q200 226 400 196', colours[4], 1.5) +
    repeat(5, lantern)
  );
};

const camera: Scene = (pen) => {
  const holes = pen.repeat(
    10,
    (i) =>
      box(14 + i * 39, 12, 20, 14, '#F2EFE6', 'rx="3"') + box(14 + i * 39, 274, 20, 14, '#F2EFE6', 'rx="3"'),
  );
  // `bird` is declared further down, which works because this runs only when a picture is drawn.
  // None of the three draws another scene, so the nesting ends here.
  const inner = pen.choose([mountain, street, bird])(pen);
  // The black box hides the sky, so the inner scene gets a plain background. The nested `svg`
  // crops it to the frame, showing its heights from 40 to 284.
  return `${box(0, 0, 400, 300, '#1B1A18')}<svg x="20" y="40" width="360" height="220" viewBox="0 40 400 244" preserveAspectRatio="xMidYMid slice">${box(0, 0, 400, 300, pen.colours[0])}${inner}</svg>${holes}`;
};

const desk: Scene = ({ colours, between, repeat, choose }) => {
  const codeLine = (i: number) => {
    // 14 is listed twice to make it the likeliest indent. At most a line starts at 140 and is 90
    // wide, which ends well inside the screen's edge at 310.
    const indent = choose([0, 14, 14, 28]);
    return box(
      112 + indent,
      74 + i * 14,
      between(24, 90),
      6,
      choose([colours[5], colours[2], '#8FC7A8', '#E6EAF0']),
      'rx="3"',
    );
  };
  return (
    box(0, 236, 400, 64, colours[3]) +
    box(90, 54, 220, 144, '#1C2230', 'rx="10"') +
    repeat(8, codeLine) +
    box(186, 198, 28, 28, '#2B3242') +
    box(150, 226, 100, 10, '#2B3242', 'rx="5"') +
    path('M330 206h34v22a10 10 0 0 1 -10 10h-14a10 10 0 0 1 -10 -10z', colours[5]) +
    line('M340 196q5 -8 0 -16M354 196q5 -8 0 -16', colours[4], 3)
  );
};

const star: Scene = (pen) => {
  const { between, repeat } = pen;
  const stars = repeat(60, () => circle(between(0, 400), between(0, 210), between(0.6, 2.4), '#FFF6DA'));
  // The second circle cuts the first into a crescent, so its colour must equal that of the night
  // sky below.
  const moon = circle(310, 70, 30, '#FFE9B0') + circle(298, 62, 28, '#20294E');
  return (
    box(0, 0, 400, 300, '#20294E') +
    stars +
    moon +
    line('M60 40L128 92', '#FFF6DA', 2) +
    ridge(pen, 236, 12, '#141A35') +
    line('M150 250L176 204M176 204L202 250', '#0B0F22', 5) +
    line('M150 214L206 182', '#39457A', 14)
  );
};

const clock: Scene = ({ colours, between, repeat }) => {
  // Drawn pointing to twelve, then turned clockwise around the clock's centre by `turn` degrees.
  // The two hands turn independently, so they needn't show a possible time.
  const hand = (turn: number, length: number, width: number) =>
    `<g transform="rotate(${turn} 200 150)">${line(`M200 150V${150 - length}`, '#2B2A28', width)}</g>`;
  // One mark each 30 degrees; `i % 3` is 0 at twelve, three, six and nine, which get the longer
  // ones.
  const marks = repeat(
    12,
    (i) => `<g transform="rotate(${i * 30} 200 150)">${box(198, 62, 4, i % 3 ? 8 : 15, '#2B2A28')}</g>`,
  );
  // The dashes of the wide outer stroke make the teeth.
  const gear = (x: number, y: number, radius: number) =>
    circle(x, y, radius, 'none', `stroke="${colours[3]}" stroke-width="12" stroke-dasharray="8 6"`) +
    circle(x, y, radius - 12, 'none', `stroke="${colours[3]}" stroke-width="5"`);
  return (
    gear(60, 60, 44) +
    gear(346, 232, 56) +
    gear(340, 70, 28) +
    circle(200, 150, 108, colours[4]) +
    circle(200, 150, 98, '#FBF7EA') +
    marks +
    hand(between(0, 360), 50, 7) +
    hand(between(0, 360), 74, 4) +
    circle(200, 150, 6, colours[5])
  );
};

const track: Scene = (pen) => {
  const { colours, between, repeat } = pen;
  const sun = circle(between(120, 280), 120, 30, colours[5]);
  // The whole figure hangs on `x`, the middle of the head, so the second runner is the first one
  // moved by 28.
  const runner = (x: number) =>
    circle(x, 186, 6, colours[4]) +
    line(`M${x} 194l-3 18l9 9l-4 13M${x - 3} 212l-9 14M${x - 1} 198l11 6M${x - 1} 199l-10 7`, colours[4], 4);
  return (
    sun +
    ridge(pen, 150, 8, colours[2]) +
    box(0, 158, 400, 40, colours[1], 'opacity=".8"') +
    path('M0 198H400V300H0z', colours[3]) +
    path('M150 198H230Q250 250 380 300H40Q140 250 150 198z', colours[0]) +
    repeat(2, (i) => runner(176 + i * 28)) +
    repeat(4, (i) => tree(pen, i < 2 ? between(10, 110) : between(300, 390), between(206, 240)))
  );
};

const cup: Scene = ({ colours, between, choose }) => {
  // `t` mirrors the bend of the first curve, so the steam sways one way and then the other, from
  // 108 up to 48.
  const steam = (x: number) => line(`M${x} 108q${between(8, 16)} -16 0 -30t0 -30`, colours[3], 4);
  // Kept in a constant because the cup and its handle must share one colour.
  const glaze = choose([colours[4], colours[3], '#FBFAF6', '#B8694A']);
  return (
    box(0, 220, 400, 80, colours[3]) +
    path('M130 236h140q-10 20 -34 20h-72q-24 0 -34 -20z', '#FBFAF6') +
    path('M144 126h112v64a44 44 0 0 1 -44 44h-24a44 44 0 0 1 -44 -44z', glaze) +
    line('M256 144q38 0 34 28t-42 26', glaze, 10) +
    path('M144 126h112v12h-112z', '#5B3521') +
    steam(180) +
    steam(204) +
    steam(228)
  );
};

const music: Scene = ({ colours, between, repeat }) => {
  const staff = repeat(5, (i) =>
    line(`M0 ${110 + i * 20}Q200 ${80 + i * 20} 400 ${110 + i * 20}`, colours[3], 2),
  );
  const note = (i: number) => {
    const x = 50 + i * 50;
    const y = between(100, 190);
    // The stem stands at 11 to the right, just inside the head's radius of 12, so the two join.
    return `<ellipse cx="${x}" cy="${y}" rx="12" ry="9" fill="${colours[4]}" transform="rotate(-20 ${x} ${y})"/>${line(`M${x + 11} ${y - 4}V${y - 52}`, colours[4], 4)}`;
  };
  return circle(300, 90, 60, colours[5], 'opacity=".5"') + staff + repeat(7, note);
};

const bird: Scene = ({ colours, between, choose, repeat }) => {
  const body = choose([colours[4], colours[3], '#8C4A2F', '#4F6D8F']);
  // The leaves follow the rising branch: before the random shift, the height is 222 at x 0 and 192
  // at x 360.
  const leaf = () => {
    const x = between(20, 380);
    return `<ellipse cx="${x}" cy="${222 - x / 12 + between(-14, 14)}" rx="14" ry="6" fill="#6E9B52" transform="rotate(${between(-50, 50)} ${x} 210)"/>`;
  };
  return (
    circle(between(60, 120), 80, 34, colours[5], 'opacity=".8"') +
    line('M0 226Q180 224 400 188', '#6B4F3A', 9) +
    repeat(9, leaf) +
    path(
      'M142 176q10 -58 66 -58q26 -30 52 -12q14 10 12 28l16 8l-18 6q-8 48 -62 56l-92 26q-8 -24 26 -54z',
      body,
    ) +
    path('M158 178q36 -30 74 -10q-18 30 -60 30z', '#FFFFFF', 'opacity=".35"') +
    circle(254, 122, 4.5, '#111') +
    line('M208 204v14M222 200v14', '#6B4F3A', 4)
  );
};

const gathering: Scene = ({ colours, between, repeat, choose }) => {
  // The sine follows the string, which sags in its left half and rises in its right. Flag 3 starts
  // at x 106 and height 59, where the string is near its lowest, 60.
  const flag = (i: number) =>
    path(
      `M${i * 34 + 4} ${50 + Math.sin(i / 2) * 9}h24l-12 26z`,
      choose([colours[5], colours[2], colours[3], '#E0503F']),
    );
  // The coat's sides start 38 below the head's centre and its top 18 below, just under the head's
  // 15. With `y` 180 the sides rise by 82 from the lower edge to 218, and the shoulders reach 198.
  // People are 48 wide but 42 apart, so each overlaps the one before.
  const person = (i: number) => {
    const x = 30 + i * 42;
    const y = between(168, 196);
    const coat = choose([colours[2], colours[3], colours[4], colours[5], '#B8694A']);
    return (
      circle(x, y, 15, choose(['#F0CFAE', '#E3B68F', '#C98F66'])) +
      path(`M${x - 24} 300v-${262 - y}q2 -20 24 -20t24 20v${262 - y}z`, coat)
    );
  };
  return line('M0 50Q100 70 200 50T400 50', colours[4], 2) + repeat(12, flag) + repeat(9, person);
};

/**
 * Keep what matters between 100 and 300 across and 50 and 250 down, as `drawPicture` shows no more
 * of a face.
 */
const face: Scene = ({ colours, between, choose }) => {
  const skin = choose(['#F3D3B3', '#EBC09A', '#D9A57C']);
  const hair = choose(['#2B2523', '#4A3428', '#6B6460', '#1E2430']);
  const style = choose([
    'M148 146q-4 -66 52 -66t52 66q-14 -34 -52 -36t-52 36z',
    'M146 190q-14 -110 54 -110t54 110l-14 -4q4 -56 -14 -70q-40 14 -52 -4q-18 20 -14 74z',
    'M150 138q0 -56 50 -56t50 56q-8 -20 -22 -24t-56 0t-22 24z',
  ]);
  // Two empty entries of three leave most faces without glasses. The rings share their centres
  // with the eyes and have no fill, so the eyes show through.
  const glasses = choose([
    '',
    '',
    circle(182, 150, 12, 'none', 'stroke="#333" stroke-width="3"') +
      circle(218, 150, 12, 'none', 'stroke="#333" stroke-width="3"') +
      line('M194 150h12', '#333', 3),
  ]);
  // The depth of the control point; the mouth itself dips by half of it, 2 to 6.
  const smile = between(4, 12);
  return (
    box(0, 0, 400, 300, colours[1]) +
    path('M120 300q4 -82 80 -82t80 82z', choose([colours[3], colours[4], colours[5]])) +
    box(186, 186, 28, 40, skin, 'rx="12"') +
    `<ellipse cx="200" cy="150" rx="46" ry="52" fill="${skin}"/>` +
    path(style, hair) +
    circle(182, 150, 4, '#2B2523') +
    circle(218, 150, 4, '#2B2523') +
    glasses +
    line(`M186 176q14 ${smile} 28 0`, '#9A4B3C', 3)
  );
};

/**
 * The keys are the kinds that `drawPicture` accepts, so renaming one breaks the addresses that
 * contain it.
 */
export const scenes: Record<string, Scene> = {
  mountain,
  book,
  plant,
  food,
  street,
  camera,
  desk,
  star,
  clock,
  track,
  cup,
  music,
  bird,
  gathering,
  face,
};
