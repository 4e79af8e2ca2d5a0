import type { Name } from '../../scripts/places';
import type { StagePlaces } from '../../scripts/stagePlaces';

export const places: StagePlaces = ({ accounts, communities }) => {
  const at = 'bench/activities';
  const inside = (title: string, ...steps: Name[]) => ({ at, steps: [`经营 ${title}`, ...steps] });
  const recap = (...steps: Name[]) => inside('读书会两周年', '编辑活动回顾', ...steps);
  const desk = { at: 'manageActivities', id: communities.reading.id };
  return {
    'organise-workbench': { at, shows: /人报名$/ },
    'organise-refused': { at, as: accounts.chen, shows: '重新加载活动经营数据' },
    'organise-operations': { ...inside('冬日旧书市集'), shows: /共 \d+ 条报名/ },
    'organise-scanner': { ...inside('冬日旧书市集', '扫码签到'), shows: '开启相机扫码' },
    'organise-recap': { ...recap(), shows: '删除回顾媒体 1' },
    'organise-recap-preview': { ...recap('预览活动回顾'), shows: '返回回顾编辑' },
    'organise-console': { ...desk, shows: /^活动与报名 · 共 [1-9]/ },
  };
};
